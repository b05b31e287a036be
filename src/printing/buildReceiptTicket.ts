/*
 * Turns a sale into the bytes of a printed receipt. One ReceiptWriter is handed from section to
 * section and gathers the ticket, so the order of the calls is the order on paper: head, sale
 * details, sold lines, totals, payment, voucher, closing lines. Amounts are taken from the data as
 * given; only the shares of the payment and of the change are worked out here. A cancelled sale
 * keeps its lines and total but skips payment, voucher and thanks. The voucher's QR code is drawn
 * by renderQrImage as a bitmap that works out its dots when asked.
 */
import { totalOf } from '../common/amounts'
import { formatDate, formatDateTime, formatQuantity } from '../common/format'
import type { QrMatrix } from '../common/qrMatrix'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Bitmap } from './Bitmap'
import type { DrawerPin, PrinterPaperSize } from './PrinterConfig'
import { formatFcfa } from './printerText'
import type { ReceiptData, ReceiptLine } from './ReceiptData'
import { drawerPulse, paperDots, ReceiptWriter } from './ReceiptWriter'
import { type TicketHead, writeTicketHead } from './TicketHead'

/**
 * `as const` keeps 'B' and 'center' as literal types; without it they would widen to string.
 */
const small = { font: 'B' } as const
const smallCentred = { font: 'B', align: 'center' } as const

/** The ticket of a sale. With a pin the drawer opens first, while the rest still prints. */
export async function buildReceiptTicket(
  data: ReceiptData,
  paper: PrinterPaperSize,
  head: TicketHead,
  pin?: DrawerPin,
): Promise<Uint8Array> {
  const writer = new ReceiptWriter(paper)
  if (pin) writer.writeBytes(...drawerPulse(pin))
  // The mark stands above the shop's head, so a cancelled ticket is recognised from its first
  // line.
  if (data.isCancelled) writer.writeLine('ANNULÉE', { bold: true, height: 2, align: 'center' })
  writeTicketHead(writer, head)
  if (head.phone) writer.writeLine(`Tel: ${head.phone}`, smallCentred)
  if (data.isDuplicate) writer.writeLine('*** DUPLICATA ***', { bold: true, align: 'center' })
  writer.writeRule()
  writeOccasion(writer, data)
  writer.writeRule()
  writeLines(writer, data.lines)
  writer.writeRule()
  writeTotals(writer, data)
  if (!data.isCancelled) {
    writePayment(writer, data)
    // Needs both a link and an amount above nothing, as a voucher of 0 has nothing to collect. It
    // must be awaited: it writes to the same writer after loading a module, and the note and the
    // cut would otherwise get in before it.
    if (data.voucherLink && data.voucherAmount) await writeVoucher(writer, paper, data.voucherLink, data)
  }
  if (data.note) writer.writeLine(`Note: ${data.note}`, small)
  writer.writeRule()
  if (!data.isCancelled) writer.writeLine('Merci et a bientot!', { align: 'center' })
  // This is the moment of printing, while the "No:" line keeps the date of the sale.
  if (data.isDuplicate) writer.writeLine(`Reimprime: ${formatDateTime(new Date())}`, smallCentred)
  writer.feed(1)
  writer.cut()
  return writer.ticket()
}

function writeOccasion(writer: ReceiptWriter, { number, date, cashierName, customerName, customerPhone }: ReceiptData) {
  writer.writeLine(`No: ${number}  ${formatDateTime(date)}`, small)
  if (cashierName) writer.writeLine(`Caissier: ${cashierName}`, small)
  // 'Client Comptoir' stands for a customer without a name, so nothing is printed for it. The
  // comparison is exact. A phone number is printed only behind a name.
  if (customerName && customerName !== 'Client Comptoir')
    writer.writeLine(`Client: ${customerName}${customerPhone ? ` - ${customerPhone}` : ''}`, small)
}

/** Quantities and amounts line up down the ticket. */
function writeLines(writer: ReceiptWriter, lines: ReceiptLine[]): void {
  // All texts are formatted before the first row is written, because the column widths depend on
  // the longest of them. With x2, x0,5 and x10 the quantity column is 4 wide, and "250 FCFA" is
  // padded to the 10 characters of "3 000 FCFA".
  const rows = lines.map(line => ({
    name: nameWithUnit(line),
    quantity: `x${formatQuantity(line.quantity)}`,
    amount: formatFcfa(line.total),
  }))
  // Without lines Math.max gives -Infinity, which is never used, since the loop below then has no
  // rows.
  const longest = (column: 'quantity' | 'amount') => Math.max(...rows.map(row => row[column].length))
  const [quantityWidth, amountWidth] = [longest('quantity'), longest('amount')]
  for (const { name, quantity, amount } of rows)
    writer.writeRow(name, `${quantity.padStart(quantityWidth)}  ${amount.padStart(amountWidth)}`)
}

function nameWithUnit({ name, unitLabel }: ReceiptLine): string {
  // The retail unit goes without saying, with or without its accent; another one is added, as in
  // "Compresses stériles (Boîte)".
  return unitLabel && !/^D[eé]tail$/.test(unitLabel) ? `${name} (${unitLabel})` : name
}

function writeTotals(writer: ReceiptWriter, data: ReceiptData): void {
  const { subtotal, discount, discountPercent, promotionName, promotionDiscount, tax, total } = data
  // The subtotal is shown only when a discount, a promotion or a tax stands between it and the
  // total.
  if (discount > 0 || promotionDiscount > 0 || tax > 0) {
    // Holds its own leading space, so the label reads "Remise 10%:" with a percentage and
    // "Remise:" without one.
    const percent = discountPercent > 0 ? ` ${roundHalfAway(discountPercent)}%` : ''
    writer.writeRow('Sous-total:', formatFcfa(subtotal), small)
    if (discount > 0) writer.writeRow(`Remise${percent}:`, `-${formatFcfa(discount)}`, small)
    if (promotionDiscount > 0)
      writer.writeRow(`Promo ${promotionName ?? 'Promotion'}:`, `-${formatFcfa(promotionDiscount)}`, small)
    if (tax > 0) writer.writeRow('Taxes:', formatFcfa(tax), small)
  }
  writer.writeRow('TOTAL', formatFcfa(total), { bold: true, height: 2 })
}

function writePayment(writer: ReceiptWriter, data: ReceiptData): void {
  const { total, paid, change, due, paymentLabel, insurerParts, voucherLink, voucherAmount = 0 } = data
  const { creditNote = 0, takenBack = 0, refunded = 0 } = data
  const insurerTotal = totalOf(insurerParts)
  for (const { name, amount } of insurerParts) writer.writeRow(name, `-${formatFcfa(amount)}`, small)
  // What insurers leave to the patient: 4750 - (3000 + 750) = 1000.
  if (insurerParts.length > 0) writer.writeRow('PART PATIENT', formatFcfa(total - insurerTotal), { bold: true })
  // `paid` includes what insurers and a credit note cover, so both are taken off to find what was
  // handed over now. With 4750 paid and a credit note of 1000, 3750 remain.
  const paidNow = paid - insurerTotal - creditNote
  if (creditNote > 0) writer.writeRow('Avoir:', formatFcfa(creditNote), small)
  // When a credit note has covered everything, a payment of 0 would say nothing and is left out.
  // Without a credit note the line is printed even for 0.
  if (paidNow > 0 || creditNote === 0) writer.writeRow(`${paymentLabel}:`, formatFcfa(paidNow), small)

  // An amount without a link counts as no voucher, so all the change is then shown as cash.
  const inVoucher = voucherLink ? voucherAmount : 0
  // `change` is the whole change, of which the voucher is a part: 1500 with a voucher of 1000
  // leaves 500 in cash. The cash line is named "Monnaie especes:" only when there is a voucher to
  // tell it from.
  const inCash = change - inVoucher
  if (change > 0 && inCash > 0)
    writer.writeRow(inVoucher > 0 ? 'Monnaie especes:' : 'Monnaie:', formatFcfa(inCash), { bold: true })
  if (change > 0 && inVoucher > 0) writer.writeRow('Monnaie Olvex:', formatFcfa(inVoucher), { bold: true })
  if (takenBack > 0) writer.writeRow('Articles rendus:', `-${formatFcfa(takenBack)}`, small)
  if (refunded > 0) writer.writeRow('Rendu ou en avoir:', formatFcfa(refunded), small)
  if (due > 0) writer.writeRow('Reste a payer:', formatFcfa(due), { bold: true })
}

async function writeVoucher(
  writer: ReceiptWriter,
  paper: PrinterPaperSize,
  link: string,
  data: ReceiptData,
): Promise<void> {
  // Loaded with the first voucher: it takes longer than all the rest.
  const { qrMatrix } = await import('../common/qrMatrix')
  const { voucherAmount = 0, voucherExpiry } = data
  writer.writeRule()
  writer.writeLine(`VOTRE MONNAIE : ${formatFcfa(voucherAmount)}`, { bold: true, align: 'center' })
  writer.writeLine('Scannez ce code avec votre telephone pour la recuperer', smallCentred)
  writer.writeImage(renderQrImage(qrMatrix(link), paperDots[paper]))
  writer.writeLine('Olvex Monnaie - sans app : appareil photo, puis votre numero', smallCentred)
  if (voucherExpiry) writer.writeLine(`A recuperer avant le ${formatDate(voucherExpiry)}`, smallCentred)
}

/**
 * Scanners need this white border to find the code; four modules is what the QR standard asks for.
 */
const quietModules = 4

/** Takes two thirds of the paper at most, unless its dots would become too small to be read. */
export function renderQrImage({ moduleCount, isDark }: QrMatrix, paperWidth: number): Bitmap {
  const modules = moduleCount + 2 * quietModules
  // Whole dots for each module, since uneven modules would blur the pattern. For 37 modules on 384
  // dots: 256 / 37 gives 6. On 576 dots it would be 10, held down to 8. On very narrow paper the
  // minimum of 3 wins over the two thirds.
  const dots = Math.min(8, Math.max(3, Math.floor(Math.floor((2 * paperWidth) / 3) / modules)))
  // Counts from the first module of the code, so the margin comes out negative on the left and
  // top: with 6 dots a module, dot 23 gives -1 and dot 24 gives 0.
  const moduleAt = (dot: number) => Math.floor(dot / dots) - quietModules
  const isInside = (module: number) => module >= 0 && module < moduleCount
  return {
    width: modules * dots,
    height: modules * dots,
    isBlack(x, y) {
      const [column, row] = [moduleAt(x), moduleAt(y)]
      // The bounds are tested first, so isDark is never asked about a module in the margin. It
      // takes the row before the column, the reverse of x and y.
      return isInside(column) && isInside(row) && isDark(row, column)
    },
  }
}
