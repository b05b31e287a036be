import { changed } from '../../link/host/events'
import { Queue } from '../../printing/host/Queue'
import type { MonnaieConfig } from '../MonnaieConfig'
import type { MonnaieFault, MonnaieModuleState } from '../MonnaieModuleState'
import { foreignKey, MonnaiePortalError } from '../MonnaiePortalError'
import { MonnaieReports } from './MonnaieReports'
import type { MonnaieService } from './MonnaieService'

/** How the change vouchers of this till stand, and every exchange about that with the service: one after the other. */
export class MonnaieSettings {
  private readonly reports: MonnaieReports
  private readonly exchanges = new Queue()
  private running = 0
  private error?: MonnaieFault

  constructor(readonly service: MonnaieService) {
    this.reports = new MonnaieReports(service)
  }

  state(): MonnaieModuleState {
    const { service, error } = this
    const config = service.loadConfig()
    return {
      moduleOn: service.isMonnaieModuleEnabled,
      config: config && withoutAccountKey(config),
      secretPresent: service.deviceKey() !== undefined,
      busy: this.running > 0,
      error,
      pendingCount: service.store.pendingCount(),
      clientArea: service.portal.clientArea,
    }
  }

  /** Tells the service what it has yet to hear of, and hears what it allows. A quiet one, which nobody asked for, hides that there is no network. */
  refresh(isQuiet = false): Promise<void> {
    return this.runAction(async () => {
      // Switched on again without a network, vouchers are taken as they last were.
      this.service.syncPaymentMethod()
      await this.reports.report().catch(() => undefined)
      await this.service.refreshStatus()
    }, isQuiet)
  }

  activate(): Promise<void> {
    return this.runAction(() => this.service.registerDeviceKey())
  }

  private async runAction(action: () => Promise<void>, isQuiet = false): Promise<void> {
    if (!this.service.isOn) return
    // While the till asks by itself, the buttons still take a press: it waits its turn.
    if (!isQuiet) this.running++
    // What the owner has to do about a foreign key stays to be done, whatever the till hears by itself.
    this.setError(isQuiet && this.error?.code === foreignKey ? this.error : undefined)
    try {
      await this.exchanges.run(action)
    } catch (error) {
      if (!isQuiet) this.log((error as Error).message)
      this.setError(faultOf(error, isQuiet) ?? this.error)
    } finally {
      if (!isQuiet) this.running--
      changed('monnaie')
    }
  }

  private setError(error: MonnaieFault | undefined): void {
    this.error = error
    changed('monnaie')
  }

  /** After a sale that has brought something to tell. */
  async reportPending(): Promise<void> {
    if (!this.service.isOn) return
    const report = this.exchanges.run(() => this.reports.report())
    await report.catch(error => this.log(`annonce reportée : ${error.message}`))
    changed('monnaie')
  }

  forgetKey(): Promise<void> {
    return this.exchanges.run(async () => {
      this.service.forgetDeviceKey()
      this.setError(undefined)
    })
  }

  private log(text: string): void {
    this.service.server.logFault(`🪙 [MONNAIE] ${text}`)
  }
}

const withoutAccountKey = ({ accountKey: _, ...config }: MonnaieConfig) => config

function faultOf(error: unknown, isQuiet: boolean): MonnaieFault | undefined {
  if (error instanceof MonnaiePortalError) return { message: error.message, code: error.code }
  return isQuiet ? undefined : { message: 'Portail injoignable : la caisse continue avec le dernier état connu.' }
}
