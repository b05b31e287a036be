/*
 * Decides what the slips of a repair say, and writes the ticket versions as lists of TicketLine.
 * Deposit ticket, exit ticket and device label are each built from a job, the first two with a
 * shared header. repairDeviceRows, exitAmounts, repairResult and repairConditionsText hold the
 * parts that the A4 document uses as well, so a change in them reaches both. Amounts stay plain
 * numbers until a line is made, and optional lines come as arrays of none or one, spread into the
 * list.
 */
import { lineSubtotal } from '../cart/Cart'
import { amountTolerance } from '../common/amounts'
import { formatDate, formatDateTime, formatMoney, formatQuantity } from '../common/format'
import type { Sale } from '../data/db/tables'
import type { TicketLine } from '../printing/TicketLine'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import { customerNameOf, customerPhoneOf, deviceLabel, type RepairJob, repairTotal, statusOf } from './RepairJob'

/**
 * The type and the constant below share a name. Its Record type makes the compiler ask for an
 * entry whenever a kind of print is added here.
 */
export type RepairPrint = 'depositTicket' | 'depositA4' | 'deviceLabel' | 'exitTicket' | 'exitA4'
/** In the order of the menu. */
export const RepairPrint: Record<RepairPrint, { label: string; name: string; atExit?: boolean }> = {
  depositTicket: { label: 'Bon de dépôt (ticket)', name: 'Bon de dépôt' },
  depositA4: { label: 'Bon de dépôt (A4)', name: 'Bon de dépôt' },
  deviceLabel: { label: "Étiquette de l'appareil", name: 'Étiquette' },
  exitTicket: { label: 'Bon de sortie (ticket)', name: 'Bon de sortie', atExit: true },
  exitA4: { label: 'Bon de sortie (A4)', name: 'Bon de sortie', atExit: true },
}

/** What a slip says of the sale that the device was handed back with. */
export type RepairSale = Pick<Sale, 'paidAmount' | 'changeAmount' | 'dueAmount'> & { byCreditNote: number }

/**
 * `satisfies` checks the line against TicketLine but keeps its precise type. The style is spread
 * flat into the line, so a flag that isn't given is simply absent.
 */
const text = (text: string, style: { bold?: boolean; centered?: boolean; large?: boolean; small?: boolean } = {}) =>
  ({ kind: 'text', text, ...style }) satisfies TicketLine
const labelValue = (label: string, value: string, bold = false) =>
  ({ kind: 'labelValue', label, value, bold }) satisfies TicketLine
/**
 * This object and `feed` are shared by all tickets, and stand several times in one list, so they
 * must not be changed in place.
 */
const rule: TicketLine = { kind: 'rule' }
const feed: TicketLine = { kind: 'feed' }
const small = { small: true }
const bold = { bold: true }

/** Nothing, or one line of what there is. */
const given = <Line>(value: string | null | undefined, line: (value: string) => Line): Line[] =>
  value ? [line(value)] : []
/**
 * The value has to exceed `above`, so by default 0 gives no line.
 */
const amount = (label: string, value: number, above = 0, isBold = false) =>
  value > above ? [labelValue(label, formatMoney(value), isBold)] : []

/** The device as the slips describe it. */
export function repairDeviceRows(job: RepairJob): [label: string, value: string][] {
  const { deviceType, serialNumber, accessories, condition } = job.repair
  // The device comes first and can't be dropped, as its text is never empty. The A4 slip relies on
  // this when it prints the first row in bold.
  const rows: [string, string | null][] = [
    ['Appareil', `${deviceType} · ${deviceLabel(job)}`],
    ['IMEI / N° série', serialNumber],
    ['Accessoires laissés', accessories],
    ["État à l'arrivée", condition],
  ]
  // Null and empty values go alike, and the type guard tells the compiler that only strings are
  // left.
  return rows.filter((row): row is [string, string] => Boolean(row[1]))
}

/** What was paid at the counter, beside the advance and the credit note. */
function paidAtPickup(job: RepairJob, { paidAmount, changeAmount, byCreditNote }: RepairSale): number {
  // The advance counts only up to the total, since the rest is given back. For a total of 15 000,
  // an advance of 20 000 counts as 15 000.
  const paidBefore = Math.min(job.repair.depositAmount, repairTotal(job)) + byCreditNote
  // Paid 15 000 without change, with an advance of 5000 and a credit note of 4000: 15 000 - 9000 =
  // 6000 at the counter. The result never falls below 0.
  return Math.max(0, paidAmount - changeAmount - paidBefore)
}

/**
 * Every status but 'delivered' reads as returned without repair, so the status has to be settled
 * before an exit slip is made.
 */
export const repairResult = (job: RepairJob) => (statusOf(job) === 'delivered' ? 'Réparé' : 'Rendu sans réparation')

/**
 * `||` rather than `??` makes conditions of only spaces fall back on the standard text. The number
 * of days appears only in that text, not in conditions the shop has written itself.
 */
export const repairConditionsText = ({ repairConditions, repairAbandonDays }: DocumentHeader['shopInfo']) =>
  repairConditions?.trim() ||
  `Le client confirme l'état de l'appareil décrit ci-dessus. Sauvegardez vos données : la pharmacie n'est pas responsable de leur perte. Le prix est donné à titre indicatif et confirmé après diagnostic. Un appareil non retiré ${repairAbandonDays} jours après avoir été signalé prêt est considéré abandonné. Présentez ce bon pour retirer l'appareil.`

const slipHeaderLines = ({ name, address, phone }: DocumentHeader, title: string): TicketLine[] => [
  text(name, { bold: true, centered: true, large: true }),
  ...given(address, address => text(address, { centered: true, small: true })),
  ...given(phone, phone => text(`Tél. ${phone}`, { centered: true, small: true })),
  rule,
  text(title, { bold: true, centered: true }),
]

export function depositTicketLines(job: RepairJob, header: DocumentHeader): TicketLine[] {
  // Each device row becomes two lines, a small label and its value in bold below, which flatMap
  // joins into the one list. An estimate of null is read as 0 and so leaves no line.
  const { reference, createdAt, problem, estimatedPrice, depositAmount, promisedAt } = job.repair
  return [
    ...slipHeaderLines(header, 'BON DE DÉPÔT'),
    { kind: 'barcode', data: reference },
    labelValue('Date', formatDateTime(createdAt)),
    labelValue('Client', customerNameOf(job)),
    ...given(customerPhoneOf(job), phone => labelValue('Téléphone', phone)),
    rule,
    ...repairDeviceRows(job).flatMap(([label, value]) => [text(label, small), text(value, bold)]),
    text('Panne décrite', small),
    text(problem, bold),
    rule,
    ...amount('Prix estimé', estimatedPrice ?? 0),
    ...amount('Acompte versé', depositAmount, 0, true),
    ...(promisedAt ? [labelValue('Prévu pour le', formatDate(promisedAt))] : []),
    feed,
    text(repairConditionsText(header.shopInfo), small),
    feed,
    text('Signature du client :', small),
    feed,
    feed,
  ]
}

export function exitTicketLines(job: RepairJob, header: DocumentHeader, sale?: RepairSale): TicketLine[] {
  // A missing pickup time is replaced by the current one. The diagnosis brings two lines at once,
  // so `given` returns a list within a list, which `.flat()` opens. Without items their closing
  // rule goes too, or two rules would follow each other.
  const { reference, deliveredAt, diagnosis, warrantyUntil } = job.repair
  return [
    ...slipHeaderLines(header, 'BON DE SORTIE'),
    labelValue('N°', reference, true),
    labelValue('Retiré le', formatDateTime(deliveredAt ?? new Date())),
    labelValue('Client', customerNameOf(job)),
    rule,
    ...repairDeviceRows(job)
      .slice(0, 2)
      .map(([label, value]) => labelValue(label, value)),
    labelValue('Résultat', repairResult(job), true),
    ...given(diagnosis, diagnosis => [text('Travaux / diagnostic', small), text(diagnosis)]).flat(),
    rule,
    ...job.items.map(item =>
      labelValue(`${formatQuantity(item.quantity)} × ${item.description}`, formatMoney(lineSubtotal(item))),
    ),
    ...(job.items.length > 0 ? [rule] : []),
    labelValue('Total', formatMoney(repairTotal(job)), true),
    ...exitAmounts(job, sale).map(({ label, value, isBold }) => labelValue(label, formatMoney(value), isBold)),
    ...(warrantyUntil
      ? [
          feed,
          text(`Garantie jusqu'au ${formatDate(warrantyUntil)} (présentez ce bon)`, { bold: true, centered: true }),
        ]
      : []),
    feed,
    text('Je reconnais avoir récupéré mon appareil et ses accessoires.', small),
    text('Signature du client :', small),
    feed,
    feed,
  ]
}

/**
 * Holds the bare number: the ticket and the A4 slip each format it in their own kind of line.
 */
export interface SlipAmount {
  label: string
  value: number
  isBold?: boolean
}

/** How the total was settled. */
export function exitAmounts(job: RepairJob, sale?: RepairSale): SlipAmount[] {
  const { depositAmount } = job.repair
  // The order here is the printed order. What doesn't apply becomes 0 or less and is filtered out
  // below: an advance of 5000 on a total of 15 000 gives -10 000 to return, one of 20 000 gives
  // 5000. A debt within amountTolerance counts as settled.
  const amounts: SlipAmount[] = [
    { label: 'Acompte versé', value: depositAmount },
    { label: 'Avoir déduit', value: sale?.byCreditNote ?? 0 },
    { label: 'Payé au retrait', value: sale ? paidAtPickup(job, sale) : 0 },
    { label: 'Reste dû (crédit)', value: (sale?.dueAmount ?? 0) > amountTolerance ? sale!.dueAmount : 0, isBold: true },
    { label: 'Acompte rendu', value: depositAmount - repairTotal(job) },
  ]
  return amounts.filter(({ value }) => value > 0)
}

export function deviceLabelLines(job: RepairJob): TicketLine[] {
  // The barcode holds the same reference as the one on the deposit slip, which ties the device to
  // its paper. A problem of up to 60 characters stays whole; a longer one is cut to 57 and three
  // dots, 60 again.
  const { reference, problem } = job.repair
  return [
    text(reference, { bold: true, centered: true, large: true }),
    { kind: 'barcode', data: reference },
    text(customerNameOf(job), { bold: true, centered: true }),
    ...given(customerPhoneOf(job), phone => text(phone, { centered: true })),
    text(deviceLabel(job), { centered: true }),
    text(problem.length > 60 ? `${problem.slice(0, 57)}...` : problem, { centered: true, small: true }),
  ]
}
