import { setTimeout } from 'node:timers/promises'

/** The printers that are installed on this PC, by their names there. What can't be done is said in French. */
export interface PrintSystem {
  installedPrinters(): Promise<string[]>
  defaultPrinter(): Promise<string | undefined>
  /** As it is, and by the limit or never: what the printer hasn't taken by then leaves its queue. */
  print(printer: string, title: string, bytes: Uint8Array, limit: AbortSignal): Promise<void>
}

/** A slow printer takes a quarter of a second a line. */
export const patienceFor = (ticket: Uint8Array) => Math.max(8000, 250 * ticket.filter(byte => byte === 0x0a).length)

export const notTaken = 'Imprimante arrêtée : vérifiez qu’elle est allumée, branchée et qu’elle a du papier'
export const notInstalled = (printer: string) => `Imprimante « ${printer} » introuvable sur ce PC`

/** A print system tells nobody that a ticket has left its queue: it is asked. */
export async function comesTrue(check: () => Promise<boolean>, limit: AbortSignal): Promise<boolean> {
  while (!(await check())) {
    if (limit.aborted) return false
    await setTimeout(50)
  }
  return true
}
