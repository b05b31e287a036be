import { randomBytes } from 'node:crypto'
import type { PreferencesStore } from '../../data/PreferencesStore'

/** With which this till signs for an account. It lies encrypted on the device, outside the shop's data and their backups. */
export class DeviceSecret {
  private readonly storageKey: string

  constructor(
    private readonly preferences: PreferencesStore,
    accountKey: string,
  ) {
    this.storageKey = `olvex_monnaie_secret.${accountKey}`
  }

  /** None either when another installation has sealed it. */
  read(): string | undefined {
    this.sealClearCopy()
    try {
      return this.preferences.getSecret(this.storageKey)
    } catch (error) {
      console.error(`🪙 [MONNAIE] stockage protégé illisible : ${(error as Error).message}`)
    }
  }

  /** Older tills kept it as it is. */
  private sealClearCopy(): void {
    const stored = this.preferences.getText(this.storageKey)
    if (stored && /^[\w-]{43}$/.test(stored)) this.preferences.setSecret(this.storageKey, stored)
  }

  create(): string {
    const secret = randomBytes(32).toString('base64url')
    try {
      this.preferences.setSecret(this.storageKey, secret)
    } catch (error) {
      console.error(`🪙 [MONNAIE] stockage protégé indisponible : ${(error as Error).message}`)
      throw error
    }
    return secret
  }

  delete(): void {
    this.preferences.remove(this.storageKey)
  }
}
