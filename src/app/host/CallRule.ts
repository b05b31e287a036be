import type { AppPermission } from '../../common/AppPermission'

/** Who may make a call: who holds the right, whoever is signed in, or any page, before anybody has signed in. */
type Caller = AppPermission | 'signedIn' | 'anybody'

/**
 * A call is one transaction. One that waits (for a printer, the network, a file) has none around it: it writes in
 * short ones of its own, and carries no key.
 */
export type CallRule = Caller | { waits: Caller }

// biome-ignore lint/suspicious/noExplicitAny: a method of any kind
type Method = (...args: any[]) => unknown

/** A rule for every method of every service: one without doesn't compile. */
export type CallRules<Services> = {
  [Service in keyof Services]: {
    [Name in keyof Services[Service] as Services[Service][Name] extends Method
      ? Name
      : never]: Services[Service][Name] extends (
      // biome-ignore lint/suspicious/noExplicitAny: with any arguments
      ...args: any[]
    ) => Promise<unknown>
      ? { waits: Caller }
      : Caller
  }
}
