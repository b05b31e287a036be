import { printPdfA4 } from '../../link/page/printPdfA4'
import { showAppSnack } from '../../ui/showAppSnack'
import type { TextTicketOutcome } from '../host/TextTickets'
import { showPrintResult } from './showPrintResult'

/** Says how the ticket has printed or, where there is no printer, prints the page that stands for it. */
export async function printTextTicket(printing: Promise<TextTicketOutcome>): Promise<void> {
  try {
    const outcome = await printing
    if ('document' in outcome) await printPdfA4(outcome.document)
    else showPrintResult(outcome.result)
  } catch (error) {
    showAppSnack(`Impression impossible : ${(error as Error).message}`, { error: true })
  }
}
