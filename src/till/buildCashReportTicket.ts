/*
 * Lays out the cash report of a till session and returns the bytes for the printer. The amounts
 * come ready from the report, apart from the gap between count and expectation, worked out here.
 * One writer is passed from section to section, so the order of the calls is the order on paper.
 * Whether a closing amount is on record decides between the two kinds of report: it sets the
 * title, the count with its gap, and the signatures.
 */
import { formatDateTime } from '../common/format'
import type { PrinterPaperSize } from '../printing/PrinterConfig'
import { formatFcfa } from '../printing/printerText'
import { ReceiptWriter } from '../printing/ReceiptWriter'
import { type TicketHead, writeTicketHead } from '../printing/TicketHead'
import { movementCategory } from './CashMovementCategory'
import type { CashSessionReport } from './CashSessionReport'

const bold = { bold: true } as const
const small = { font: 'B' } as const

/** The X report of an open till, which closes nothing; once the drawer is counted, the Z report, to be signed. */
export function buildCashReportTicket(
  report: CashSessionReport,
  paper: PrinterPaperSize,
  head: TicketHead,
  isDuplicate: boolean,
): Uint8Array {
  const { closingAmount, notes } = report.register
  const writer = new ReceiptWriter(paper)
  writeTicketHead(writer, head)
  writer.feed(1)
  // Null means not counted yet; a drawer counted at 0 still gives the Z report.
  const title = closingAmount === null ? 'RAPPORT X (CAISSE OUVERTE)' : 'RAPPORT Z - CLOTURE'
  writer.writeLine(`*** ${title} ***`, { bold: true, align: 'center' })
  if (isDuplicate) writer.writeLine('- DUPLICATA -', { align: 'center' })
  writer.writeRule('=')
  writeSession(writer, report)
  writeSales(writer, report)
  writeTakings(writer, report)
  writeDrawer(writer, report)
  // Checked here because the section writes its title unconditionally.
  if (report.movements.length > 0) writeMovements(writer, report)
  writer.writeRule('=')
  if (notes) {
    writer.writeLine(`Notes: ${notes}`, small)
    writer.feed(1)
  }
  if (closingAmount !== null) writeSignatures(writer)
  writer.feed(1)
  writer.cut()
  return writer.ticket()
}

function writeSession(writer: ReceiptWriter, { register, userName }: CashSessionReport): void {
  const { id, openedAt, closedAt } = register
  writer.writeLine(`Session n. ${id}`, small)
  writer.writeLine(`Caissier: ${userName ?? 'Inconnu'}`, small)
  writer.writeLine(`Ouverture: ${formatDateTime(openedAt)}`, small)
  // An open session has no closing time, so the time of printing says up to when the figures hold.
  writer.writeLine(closedAt ? `Cloture: ${formatDateTime(closedAt)}` : `Edite le: ${formatDateTime(new Date())}`, small)
}

function writeSales(writer: ReceiptWriter, report: CashSessionReport): void {
  writeTitle(writer, 'VENTES')
  writer.writeRow('Nombre de ventes', String(report.salesCount))
  writer.writeRow("Chiffre d'affaires", formatFcfa(report.salesTotal), bold)
  writeUnlessNone(writer, 'dont remises', report.discountTotal)
  // Goes by the count, not the amount, so cancelled sales that add up to 0 are still reported.
  if (report.cancelledCount > 0)
    writer.writeRow(`Annulees (${report.cancelledCount})`, formatFcfa(report.cancelledTotal))
}

function writeTakings(writer: ReceiptWriter, report: CashSessionReport): void {
  writeTitle(writer, 'ENCAISSEMENTS')
  // Cash is already net here: 13 000 handed over with 1 000 given back is listed as 12 000.
  for (const { name, amount } of report.paymentsByMethod) writer.writeRow(name, formatFcfa(amount))
  for (const { name, amount } of report.refundedOtherwise ?? [])
    writer.writeRow(`- Rembourse par ${name}`, formatFcfa(amount))
  writeUnlessNone(writer, 'Vendu a credit', report.creditSold)
  writeUnlessNone(writer, 'Credits encaisses (autres)', report.creditCollectedOther)
}

function writeDrawer(writer: ReceiptWriter, report: CashSessionReport): void {
  const { openingAmount, closingAmount } = report.register
  writeTitle(writer, 'ESPECES')
  writer.writeRow('Fond de caisse', formatFcfa(openingAmount))
  writer.writeRow('+ Ventes en especes', formatFcfa(report.cashSales))
  // A part of the cash sales above, not a further sum. With 13 000 handed over and 1 000 of
  // change, 400 of it as vouchers, only 600 left the drawer: cash sales are 12 400, and this row
  // says 400.
  writeUnlessNone(writer, 'dont monnaie Olvex', report.voucherChange)
  writeUnlessNone(writer, '+ Monnaie Olvex (annulees)', report.cancelledVoucherChange)
  writeUnlessNone(writer, '+ Credits encaisses', report.creditCollectedCash)
  writeUnlessNone(writer, '+ Entrees', report.cashIn)
  writeUnlessNone(writer, '- Sorties', report.cashOut)
  writeUnlessNone(writer, '- Remboursements', report.refundTotal)
  writer.writeRule()
  // For an open session this is the sum of the signed rows above. A closed one shows the amount
  // stored with it, if there is one, whatever the rows give.
  writer.writeRow('ATTENDU', formatFcfa(report.expectedCash), bold)
  if (closingAmount === null) return
  // Above zero when the drawer holds more than expected: 23 000 counted against 21 500 gives +1
  // 500. Only the plus has to be added by hand.
  const gap = closingAmount - report.expectedCash
  writer.writeRow('COMPTE', formatFcfa(closingAmount), bold)
  writer.writeRow('ECART', (gap > 0 ? '+' : '') + formatFcfa(gap), bold)
}

function writeMovements(writer: ReceiptWriter, { movements }: CashSessionReport): void {
  writeTitle(writer, 'ENTREES / SORTIES')
  for (const movement of movements) {
    const { type, reason, amount } = movement
    // A movement without a reason prints its category alone, with no dash left hanging.
    const label = [movementCategory(movement).ticketLabel, reason].filter(Boolean).join(' - ')
    // The sign follows the movement's own type, not its category, so one with an outdated
    // category, labelled as another outflow, still keeps the right sign.
    writer.writeRow(label, (type === 'in' ? '+' : '-') + formatFcfa(amount), small)
  }
}

function writeSignatures(writer: ReceiptWriter): void {
  writer.feed(1)
  for (const signer of ['caissier', 'responsable']) {
    writer.writeLine(`Signature ${signer} :`, small)
    // Leaves room on the paper to sign.
    writer.feed(2)
  }
}

function writeTitle(writer: ReceiptWriter, title: string): void {
  // Each section draws the rule above itself, so none has to end with one.
  writer.writeRule()
  writer.writeLine(title, bold)
}

/**
 * Keeps the ticket short by dropping rows of zero. Negative amounts are dropped too, so it suits
 * only figures that are printed as positive, with any sign in the label.
 */
function writeUnlessNone(writer: ReceiptWriter, label: string, amount: number): void {
  if (amount > 0) writer.writeRow(label, formatFcfa(amount))
}
