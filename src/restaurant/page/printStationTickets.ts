import { host } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { runWithProgressDialog } from '../../ui/runWithProgressDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import type { StationTickets } from '../host/StationPrinting'

/** Covers the page until the tickets are out; the page that stands for them is printed here. */
export async function printStationTickets(printing: Promise<StationTickets>, title: string): Promise<StationTickets> {
  const tickets = await runWithProgressDialog(printing, title)
  if (tickets.page) await printPdfA4(tickets.page.document)
  return tickets
}

/** The kitchen has to hear of it, by word of mouth if need be. */
export async function followCancellation(key: string, title: string): Promise<void> {
  const { error } = await printStationTickets(host.dining.cancellationTickets(key), title).catch(
    ({ message }: Error) => ({ error: message }),
  )
  if (error) showAppSnack(`Bon d'annulation non imprimé (${error}) : prévenez la cuisine.`, { error: true })
}
