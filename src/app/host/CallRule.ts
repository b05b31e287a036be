import type { AppPermission } from '../../common/AppPermission'

/** Who may make a call: who holds the right, whoever is signed in, or any page, before anybody has signed in. */
type Caller = AppPermission | 'signedIn' | 'anybody'

/**
 * A call is one transaction. One that waits (for a printer, the network, a file) has none around it: it writes in
 * short ones of its own, and carries no key.
 */
export type CallRule = Caller | { waits: Caller }

/** By service and method. One that waits has to say so. */
export type CallRules<Services> = {
  [Service in keyof Services]?: {
    // biome-ignore lint/suspicious/noExplicitAny: with any arguments
    [Name in keyof Services[Service]]?: Services[Service][Name] extends (...args: any[]) => Promise<unknown>
      ? { waits: Caller }
      : Caller
  }
}
