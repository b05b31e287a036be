import type { TDocumentDefinitions } from 'pdfmake/interfaces'

/** The frame that the shop's A4 documents have in common: margins of 32 points, and the page number at the foot. */
export const a4Page: Pick<TDocumentDefinitions, 'pageSize' | 'pageMargins' | 'footer'> = {
  pageSize: 'A4',
  pageMargins: 32,
  footer: (page, pages) => ({
    text: `Page ${page}/${pages}`,
    alignment: 'right',
    fontSize: 8,
    color: '#9e9e9e',
    margin: [32, 8, 32, 0],
  }),
}
