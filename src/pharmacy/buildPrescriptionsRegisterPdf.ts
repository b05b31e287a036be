/*
 * Flattens the prescriptions into one table of the medicines served, under a heading with the
 * period and their number. `row` makes the cells of each, and `prescriberText` the one that says
 * who prescribed it, or why there was no prescription.
 */
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { PrescriptionList, prescriptionListFromName } from '../catalog/PrescriptionList'
import { formatDate, formatDateTime, formatQuantity, plural } from '../common/format'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import type { Period } from './Period'
import { type DispensedItem, isCancelled, type PrescriptionView } from './PrescriptionView'
import { registerDocumentHeader, registerPage, registerPeriodLabel, registerTable } from './registerPage'

/** One line for each medicine served, in the order in which they were, whatever prescription they stood on. */
export function buildPrescriptionsRegisterPdf(
  views: PrescriptionView[],
  shop: DocumentHeader,
  period: Period,
): TDocumentDefinitions {
  // Items 1 and 4 of one prescription and 2 and 3 of another come out as 1, 2, 3, 4. Each keeps
  // its view, from which `row` takes the patient and the prescriber.
  const rows = views.flatMap(view => view.items.map(item => ({ view, item }))).sort((a, b) => a.item.id - b.item.id)
  const total = `${rows.length} délivrance${plural(rows.length)}`
  return registerPage('Ordonnancier', [
    registerDocumentHeader(shop, 'ORDONNANCIER', [registerPeriodLabel(period), total]),
    {
      stack: [
        registerTable(
          columns,
          rows.map(({ view, item }) => row(view, item)),
        ),
      ],
      marginTop: 12,
    },
  ])
}

/**
 * `row` returns its cells in this order.
 */
const columns = [
  { title: 'N°', width: 34 },
  { title: 'Date', width: 86 },
  { title: 'Ordonnance', width: 82 },
  { title: 'Patient', weight: 1.6 },
  { title: 'Prescripteur', weight: 1.7 },
  { title: 'Médicament', weight: 2, isBold: true },
  { title: 'Liste', width: 52 },
  { title: 'Lot', width: 60 },
  { title: 'Qté', width: 30, isQuantity: true },
]

function row(view: PrescriptionView, item: DispensedItem): string[] {
  const { number, patientName, createdAt } = view.prescription
  const { validatorName } = view
  // A cancelled sale or a return takes no line away: it is noted under the number, and the
  // quantity stays what was served.
  const status = [
    number,
    validatorName && `validée : ${validatorName}`,
    isCancelled(view) && 'vente annulée',
    item.returnedQuantity > 0 && `rendu : ${formatQuantity(item.returnedQuantity)}`,
  ]
  return [
    String(item.id),
    formatDateTime(createdAt),
    status.filter(Boolean).join('\n'),
    patientName,
    prescriberText(view),
    item.productName,
    PrescriptionList[prescriptionListFromName(item.prescriptionList)].label,
    item.lots.flatMap(lot => lot.batchNumber || []).join(', '),
    formatQuantity(item.quantity),
  ]
}

function prescriberText({ prescription }: PrescriptionView): string {
  const { exempted, notes, prescriberName, prescribedOn } = prescription
  if (exempted) return `Sans ordonnance : ${notes ?? ''}`
  // Only null is dropped: without a prescriber's name an empty line stays, and the date keeps its
  // place on the second.
  return [prescriberName ?? '', prescribedOn && `du ${formatDate(prescribedOn)}`]
    .filter(text => text !== null)
    .join('\n')
}
