import type { MonnaieModuleState } from '../MonnaieModuleState'
import type { MonnaieSettings } from './MonnaieSettings'

/** What the pages see of the change vouchers, and ask for. */
export class MonnaieCalls {
  constructor(private readonly monnaie: MonnaieSettings) {}

  state(): MonnaieModuleState {
    return this.monnaie.state()
  }

  async refresh(isQuiet?: boolean): Promise<void> {
    return this.monnaie.refresh(isQuiet)
  }

  async activate(): Promise<void> {
    return this.monnaie.activate()
  }

  async forgetKey(): Promise<void> {
    return this.monnaie.forgetKey()
  }
}
