/*
 * Lays out the movements of one narcotic as a pdfmake document: heading, balances, a warning when
 * something doesn't add up, the table, and room for stamp and signature. The figures come from the
 * functions of the ledger, and `row` turns each of its lines into the cells of the table. Nothing
 * is read or saved here.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { medicineSummaryLine } from '../catalog/ProductBundle'
import { formatDateTime, formatQuantity } from '../common/format'
import { ending, keepEnding } from '../common/pdfPieces'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import {
  closingBalance,
  isBalanced,
  isGap,
  type NarcoticLedger,
  type NarcoticLedgerLine,
  offTheList,
  totalIn,
  totalOut,
} from './NarcoticLedger'
import type { Period } from './Period'
import { registerDocumentHeader, registerPage, registerPeriodLabel, registerTable } from './registerPage'

/** The register of one narcotic, to be stamped and signed. */
export function buildNarcoticsRegisterPdf(
  ledger: NarcoticLedger,
  shop: DocumentHeader,
  period: Period,
): TDocumentDefinitions {
  const { product, medicine, unitSymbol, endedAt } = ledger.product
  const withUnit = (quantity: number) => [formatQuantity(quantity), unitSymbol].filter(Boolean).join(' ')
  const lines = [
    product.name,
    medicine ? medicineSummaryLine(medicine) : '',
    endedAt ? offTheList(endedAt) : '',
    registerPeriodLabel(period),
  ].filter(Boolean)
  // The last balance isn't worked out from the others: it is what the last movement left. From 10,
  // with 5 in and 3 out, one expects 12; if that movement left 11, 11 is printed, and the warning
  // below accounts for the difference.
  const balances = [
    `Solde de départ : ${withUnit(ledger.openingBalance)}`,
    `Entrées : ${formatQuantity(totalIn(ledger))}`,
    `Sorties : ${formatQuantity(totalOut(ledger))}`,
    `Solde : ${withUnit(closingBalance(ledger))}`,
  ]
  // The warning also looks at the stock of today, whatever the period: it may stand above a table
  // in which no line has a gap.
  const page = registerPage(`Registre des stupéfiants · ${product.name}`, [
    registerDocumentHeader(shop, 'REGISTRE DES STUPÉFIANTS', lines),
    { text: balances.join(' · '), bold: true, fontSize: 11, marginTop: 10 },
    isBalanced(ledger)
      ? []
      : { text: 'Attention : le registre présente un écart à justifier.', bold: true, color: '#c62828', marginTop: 4 },
    { stack: [registerTable(columns, ledger.lines.map(row))], marginTop: 8 },
    ending([{ text: 'Cachet et signature du pharmacien', marginTop: 24 }]),
  ])
  return { ...page, pageBreakBefore: keepEnding }
}

/**
 * In the order of the cells that `row` returns: whoever moves one has to move the other.
 */
const columns = [
  { title: 'Date', width: 86 },
  { title: 'Opération', width: 78 },
  { title: 'Patient', weight: 1.6 },
  { title: 'Prescripteur', weight: 1.4 },
  { title: 'Ordonnance', width: 84 },
  { title: 'Lot', width: 62 },
  { title: 'Pièce, motif', weight: 1.6 },
  { title: 'Entrée', width: 40, isQuantity: true },
  { title: 'Sortie', width: 40, isQuantity: true },
  { title: 'Solde', width: 40, isQuantity: true, isBold: true },
]

function row(line: NarcoticLedgerLine): string[] {
  const { movement, label, patientName, prescriber, prescriptionNumber, lots, reference, gap } = line
  const { type, quantity, quantityAfter, notes, createdAt } = movement
  // A sale's notes are left out; those of other movements give their reason. A gap is named only
  // when it is more than rounding leaves.
  const reasons = [reference, type !== 'sale' && notes, isGap(gap) && `ÉCART ${formatQuantity(gap)}`]
  return [
    formatDateTime(createdAt),
    label,
    patientName ?? '',
    prescriber ?? '',
    prescriptionNumber ?? '',
    lots ?? '',
    reasons.filter(Boolean).join(' · '),
    quantity > 0 ? formatQuantity(quantity) : '',
    quantity < 0 ? formatQuantity(-quantity) : '',
    formatQuantity(quantityAfter),
  ]
}
