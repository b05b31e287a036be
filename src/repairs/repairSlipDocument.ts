/*
 * Lays out the A4 slip of a repair as a pdfmake definition, for the deposit and for the exit
 * alike. repairSlipDocument sets the order of the blocks, and the smaller functions each build one
 * of them, choosing by `kind` what it shows. The wording and the amounts shared with the printed
 * tickets come from repairSlips, so that both forms say the same. Nothing is rendered here.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { lineSubtotal } from '../cart/Cart'
import { formatDate, formatDateTime, formatMoney, formatQuantity, formatUnitPrice } from '../common/format'
import { pdfBarcode } from '../common/pdfBarcode'
import { box, ending, given, keepEnding, labelRow, linesTable, pdfColors, shopBlock } from '../common/pdfPieces'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import { customerNameOf, customerPhoneOf, type RepairJob, repairTotal } from './RepairJob'
import {
  exitAmounts,
  type RepairSale,
  repairConditionsText,
  repairDeviceRows,
  repairResult,
  type SlipAmount,
} from './repairSlips'

export interface RepairSlip {
  /** The customer leaves the device, or fetches it. */
  kind: 'deposit' | 'exit'
  job: RepairJob
  header: DocumentHeader
  /**
   * Read only on an exit slip. Without it the slip still shows the total, the advance and any part
   * of it given back, but not what was paid at pickup or is still owed.
   */
  sale?: RepairSale
}

/**
 * In points, as pdfmake counts: left and right, then top and bottom.
 */
const [sideMargin, edgeMargin] = [36, 32]
/**
 * 595.28 is the width of an A4 page in points, which leaves 523.28 between the margins. Boxes and
 * the table take this width, so it has to follow the side margin.
 */
const contentWidth = 595.28 - 2 * sideMargin

/** The slip that the customer keeps and signs. */
export function repairSlipDocument(slip: RepairSlip): TDocumentDefinitions {
  const { kind, job, header } = slip
  const { warrantyUntil } = job.repair
  // The lines of work and the warranty appear only on exit, the conditions only on deposit. A job
  // without items gets no table at all, rather than an empty one.
  const isExit = kind === 'exit'
  return {
    pageSize: 'A4',
    pageMargins: [sideMargin, edgeMargin],
    pageBreakBefore: keepEnding,
    content: [
      { columns: [shopBlock(header), titleBlock(slip)], columnGap: 16, margin: [0, 0, 0, 16] },
      section('CLIENT', [
        { text: customerNameOf(job), bold: true },
        ...given(customerPhoneOf(job), 'Tél. ').map((text): Content => ({ text, fontSize: 10 })),
      ]),
      section(
        'APPAREIL',
        repairDeviceRows(job).map(([label, value], index) => row(label, value, index === 0)),
      ),
      section('PANNE ET TRAVAUX', workRows(slip)),
      ...(isExit && job.items.length > 0 ? [linesOf(job)] : []),
      ending([
        amountsOf(slip),
        ...(isExit && warrantyUntil ? [warranty(warrantyUntil)] : []),
        { text: isExit ? '' : repairConditionsText(header.shopInfo), fontSize: 9, margin: [0, 14, 0, 20] },
        signatures(isExit),
      ]),
    ],
  }
}

function titleBlock({ kind, job }: RepairSlip): Content & { width: number } {
  const { reference, createdAt, deliveredAt } = job.repair
  const isExit = kind === 'exit'
  // A slip printed again later keeps the recorded moment of pickup; the current time stands in
  // only while none is recorded.
  const moment = isExit
    ? `Retiré le ${formatDateTime(deliveredAt ?? new Date())}`
    : `Déposé le ${formatDateTime(createdAt)}`
  // The column just holds the barcode with its left margin: 170 + 10 = 180.
  return {
    width: 180,
    alignment: 'right',
    stack: [
      { text: isExit ? 'BON DE SORTIE' : 'BON DE DÉPÔT', fontSize: 18, bold: true, color: pdfColors.accent },
      { ...pdfBarcode('code128', reference, { width: 170, height: 44, fontSize: 9 }), margin: [10, 4, 0, 4] },
      { text: moment, fontSize: 9 },
    ],
  }
}

/**
 * The single column carries the box, and the margin below it separates one section from the next.
 */
const section = (title: string, content: Content[]): Content => ({
  columns: [
    box(contentWidth, 10, [{ text: title, fontSize: 8, color: pdfColors.label, margin: [0, 0, 0, 4] }, ...content]),
  ],
  margin: [0, 0, 0, 10],
})

/**
 * The label has a fixed width so that the values line up from row to row; '*' gives the value the
 * rest of the line.
 */
const row = (label: string, value: string, bold = false): Content => ({
  columns: [
    { text: label, color: pdfColors.label, width: 130 },
    { text: value, bold, width: '*' },
  ],
  fontSize: 10,
  margin: [0, 2],
})

function workRows({ kind, job }: RepairSlip): Content[] {
  const { problem, diagnosis, estimatedPrice, promisedAt } = job.repair
  const rows = [row('Panne décrite', problem), ...given(diagnosis).map(text => row('Diagnostic / travaux', text))]
  // An exit slip ends with the result: the estimate and the promised date no longer matter once
  // the device is handed back.
  if (kind === 'exit') return [...rows, row('Résultat', repairResult(job), true)]
  // An estimate of 0 counts as none, as on the ticket.
  if (estimatedPrice) rows.push(row('Prix estimé', formatMoney(estimatedPrice), true))
  if (promisedAt) rows.push(row('Prévu pour le', formatDate(promisedAt)))
  return rows
}

/**
 * The order must match the cells that linesOf puts in each row. The weights are relative shares,
 * not points.
 */
const columns = [
  { title: 'Désignation', weight: 4 },
  { title: 'Qté', weight: 0.8 },
  { title: 'Prix unitaire', weight: 1.5 },
  { title: 'Montant', weight: 1.5 },
]

const linesOf = ({ items }: RepairJob): Content =>
  linesTable(
    columns,
    contentWidth,
    items.map(item => [
      item.description,
      formatQuantity(item.quantity),
      formatUnitPrice(item.unitPrice),
      formatMoney(lineSubtotal(item)),
    ]),
  )

function amountsOf({ kind, job, sale }: RepairSlip): Content {
  const { depositAmount } = job.repair
  // The total stays even at 0, since it is added outside any filter. The advance of a deposit slip
  // goes when it is 0, which leaves no rows at all.
  const rows: SlipAmount[] =
    kind === 'exit'
      ? [{ label: 'Total', value: repairTotal(job), isBold: true }, ...exitAmounts(job, sale)]
      : [{ label: 'Acompte versé', value: depositAmount }].filter(({ value }) => value > 0)
  const lines = rows.map(({ label, value, isBold }) => labelRow(label, formatMoney(value), { bold: isBold }))
  // The empty '*' column pushes the amounts to the right edge.
  return {
    columns: [
      { text: '', width: '*' },
      { width: 230, stack: lines },
    ],
    margin: [0, 8, 0, 0],
  }
}

const warranty = (until: Date): Content => ({
  text: `Garantie jusqu'au ${formatDate(until)} : présentez ce bon en cas de problème lié à la réparation.`,
  fontSize: 10,
  bold: true,
  margin: [0, 8, 0, 0],
})

function signatures(isExit: boolean): Content {
  // Each box is 230 wide, so the two leave 63.28 of the 523.28 points as the gap between them.
  const signature = (...lines: string[]) =>
    box(230, 8, [{ text: lines.join('\n'), fontSize: 9, color: pdfColors.label }], 70)
  const agreed = isExit ? 'Appareil et accessoires récupérés en bon état' : 'Lu et accepté'
  return {
    columns: [
      signature(agreed, 'Date et signature du client'),
      { text: '', width: '*' },
      signature('Pour la boutique'),
    ],
  }
}
