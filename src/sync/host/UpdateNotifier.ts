import { changed } from '../../link/host/events'
import type { UpdateState } from '../UpdateState'
import { appVersionLabel, fetchLatest, type UpdateException } from './UpdateClient'

/** Looks out for newer versions. It announces them; nothing is ever installed by itself. */
export class UpdateNotifier {
  private current: UpdateState
  private isWatching = false

  /** Without an update site nothing is looked for. */
  constructor(private readonly site: string) {
    this.current = {
      status: 'idle',
      dismissed: false,
      installed: appVersionLabel,
      downloadPage: site ? `${site}/telecharger/android` : undefined,
    }
  }

  state(): UpdateState {
    if (!this.isWatching && this.site) this.watch()
    return this.current
  }

  /** From the first page that shows it on. */
  private watch(): void {
    this.isWatching = true
    setTimeout(() => this.lookForUpdate(false), 30_000).unref()
    setInterval(() => this.lookForUpdate(false), 6 * 3600_000).unref()
  }

  /** For whoever asks: what goes wrong is said. */
  async check(): Promise<void> {
    await this.lookForUpdate(true)
  }

  private async lookForUpdate(showErrors: boolean): Promise<void> {
    this.set({ status: 'checking', errorMessage: undefined })
    try {
      const manifest = await fetchLatest(this.site)
      if (manifest) this.set({ status: 'available', manifest })
      else this.set({ status: 'upToDate', manifest, dismissed: false })
    } catch (error) {
      if (showErrors) this.set({ status: 'error', errorMessage: (error as UpdateException).message })
      else this.set({ status: this.current.manifest ? 'available' : 'idle' })
    }
  }

  dismiss(): void {
    this.set({ dismissed: true })
  }

  private set(changes: Partial<UpdateState>): void {
    this.current = { ...this.current, ...changes }
    changed('updates')
  }
}
