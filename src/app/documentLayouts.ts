import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { insurerBillDocument } from '../customers/insurerBillDocument'
import { statementDocument } from '../customers/statementDocument'
import { commercialDocument } from '../documents/CommercialDocument'
import { labelSheetDocument } from '../printing/labelSheetDocument'
import { textTicketDocument } from '../printing/textTicketDocument'
import { purchaseOrderDocument } from '../purchasing/purchaseOrderDocument'
import { repairSlipDocument } from '../repairs/repairSlipDocument'
import { reportDocument } from '../reports/reportDocument'

/**
 * Every document that the shop prints: a rule that lays plain data out. A new one is one line here; the host then draws
 * it with `documents.draw(name, data, fileName)`. The shop's logo comes as `header`: one that can't be drawn is left out.
 */
export const documentLayouts = {
  commercial: commercialDocument,
  labels: labelSheetDocument,
  textTicket: textTicketDocument,
  purchaseOrder: purchaseOrderDocument,
  insurerBill: insurerBillDocument,
  repairSlip: repairSlipDocument,
  statement: statementDocument,
  report: reportDocument,
} satisfies Record<string, (data: never) => TDocumentDefinitions>

export type DocumentName = keyof typeof documentLayouts
export type DocumentData<Name extends DocumentName> = Parameters<(typeof documentLayouts)[Name]>[0]
