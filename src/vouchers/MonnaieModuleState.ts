import type { MonnaieConfig } from './MonnaieConfig'

/** How the change vouchers of this till stand. */
export interface MonnaieModuleState {
  moduleOn: boolean
  /** As last heard of the service. The account's key stays on the host. */
  config?: Omit<MonnaieConfig, 'accountKey'>
  /** Whether this device has the secret that signs. */
  secretPresent: boolean
  /** An exchange with the service is under way. */
  busy: boolean
  error?: MonnaieFault
  /** Vouchers and payments that the service has yet to hear of. */
  pendingCount: number
  /** The page where the owner authorises tills. */
  clientArea: string
}

export interface MonnaieFault {
  message: string
  /** The service's own word for it. */
  code?: string
}
