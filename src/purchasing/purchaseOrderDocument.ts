/*
 * Turns a supplier order into a pdfmake definition: shop and order blocks side by side, then the
 * supplier, the table of articles, and an ending with the count, the notes and room for a stamp.
 * `orderBlock` takes the whole bundle, while `itemTable` gets only the items and the map of codes.
 * Nothing is fetched here, so the caller has to bring the order, the shop and the codes together.
 */
import type { Content, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { formatDate, formatQuantity } from '../common/format'
import { a4Page } from '../common/pdfPage'
import { aboveEnding, ending, given, keepEnding, pdfColors, shopBlock, thinlyFramedCells } from '../common/pdfPieces'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import { articleCount, orderedAt, type SupplierOrderWithItems } from './SupplierOrderWithItems'

export interface PurchaseOrderData {
  order: SupplierOrderWithItems
  shop: DocumentHeader
  /** By product: the code that the supplier knows it by. */
  codes: Map<number, string | null>
}

/** The order form "BON DE COMMANDE": what and how many, without prices. */
export function purchaseOrderDocument({ order, shop, codes }: PurchaseOrderData): TDocumentDefinitions {
  const { order: row, supplier, items } = order
  return {
    ...a4Page,
    // pdfmake calls this during layout, since the number of pages is known only then.
    footer: (page, pages) => ({
      columns: [row.reference, { text: `Page ${page}/${pages}`, alignment: 'right' }],
      fontSize: 8,
      color: pdfColors.label,
      margin: [32, 8, 32, 0],
    }),
    pageBreakBefore: keepEnding,
    content: [
      { columns: [shopBlock(shop), orderBlock(order)] },
      {
        margin: [0, 14],
        stack: [
          { text: `Fournisseur : ${supplier?.name ?? ''}`, bold: true },
          ...given(supplier?.phone, 'Tél. '),
          ...given(supplier?.address),
        ],
      },
      itemTable(items, codes),
      ending([
        { text: articleCount(items.length), margin: [0, 10, 0, 0] },
        ...given(row.notes).map((text): Content => ({ text, margin: [0, 8, 0, 0] })),
        { text: 'Cachet et signature', alignment: 'right', margin: [0, 40, 0, 0] },
      ]),
    ],
  }
}

const orderBlock = ({ order }: SupplierOrderWithItems): Content => ({
  alignment: 'right',
  stack: [
    { text: 'BON DE COMMANDE', fontSize: 14, bold: true, color: pdfColors.accent },
    order.reference,
    `Du ${formatDate(orderedAt(order))}`,
    ...(order.expectedAt ? [`Livraison souhaitée le ${formatDate(order.expectedAt)}`] : []),
  ],
})

/**
 * A product that is missing from `codes`, or stands there with null, gets an empty cell; the row
 * keeps its four cells either way, as pdfmake needs.
 */
function itemTable(items: SupplierOrderWithItems['items'], codes: PurchaseOrderData['codes']): Content {
  const heads = ['N°', 'Code', 'Article', { text: 'Quantité', alignment: 'right' as const }]
  const head = heads.map(head => ({
    ...(typeof head === 'string' ? { text: head } : head),
    bold: true,
    color: 'white',
    fillColor: pdfColors.accent,
  }))
  const rows = items.map(({ productId, productName, quantity }, index): TableCell[] => [
    String(index + 1),
    codes.get(productId) ?? '',
    { text: productName, bold: true },
    { text: formatQuantity(quantity), alignment: 'right' },
  ])
  // The four widths belong to the four heads in order; `*` gives the article what the others
  // leave, so a new column needs a width, a head and a cell.
  return aboveEnding({
    fontSize: 9.5,
    table: { widths: [28, 110, '*', 60], body: [head, ...rows] },
    layout: thinlyFramedCells(5),
  })
}
