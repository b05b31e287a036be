import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { insurerBillDocument } from '../customers/insurerBillDocument'
import { statementDocument } from '../customers/statementDocument'
import { purchaseOrderDocument } from '../purchasing/purchaseOrderDocument'

/**
 * Every document that the shop prints: a rule that lays plain data out. A new one is one line here; the host then draws
 * it with `documents.draw(name, data, fileName)`.
 */
export const documentLayouts = {
  purchaseOrder: purchaseOrderDocument,
  insurerBill: insurerBillDocument,
  statement: statementDocument,
} satisfies Record<string, (data: never) => TDocumentDefinitions>

export type DocumentName = keyof typeof documentLayouts
export type DocumentData<Name extends DocumentName> = Parameters<(typeof documentLayouts)[Name]>[0]
