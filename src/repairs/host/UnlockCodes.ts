import { Secret } from '../../data/db/Secret'
import type { PreferencesStore } from '../../data/PreferencesStore'

const mark = 'scellé:'

/** The codes of customers' devices: neither the database nor a backup of it gives them away. */
export class UnlockCodes {
  constructor(private readonly preferences: Pick<PreferencesStore, 'seal' | 'unseal'>) {}

  seal(code: string): Secret | null {
    return code.trim() ? new Secret(mark + this.preferences.seal(code.trim())) : null
  }

  /** Older rows hold the code in clear. None when another installation has sealed it. */
  read(stored: Secret): string | null {
    const text = stored.reveal()
    if (!text.startsWith(mark)) return text
    try {
      return this.preferences.unseal(text.slice(mark.length))
    } catch {
      return null
    }
  }
}
