import type { Content, ContentTable } from 'pdfmake/interfaces'
import { expect, test } from 'vitest'
import { ending, keepEnding, linesTable } from '../../common/pdfPieces'
import { drawPdf } from './drawPdf'

/** Where the layout has put it. */
const pagesOf = (part: unknown) =>
  new Set((part as { positions: { pageNumber: number }[] }).positions.map(({ pageNumber }) => pageNumber))

const columns = ['Article', 'Lot'].map(title => ({ title, weight: 1 }))

/** Below this many points of other things; the pages of the table's head, its last line and the totals. */
async function drawnPages(above: number, lines: number) {
  const rows = Array.from({ length: lines }, () => ['Sirop', ''])
  const table = linesTable(columns, 400, rows) as ContentTable
  const totals = ending(['Total', 'Cachet', 'Signature'].map(text => ({ text, margin: [0, 20] })))
  const content = [{ text: 'Client', margin: [0, 0, 0, above] }, table, totals] as Content
  await drawPdf({ pageSize: 'A4', pageBreakBefore: keepEnding, content })
  const { body } = table.table
  return [body[0]![0], ...body.at(-1)!, totals].map(pagesOf)
}

test('what ends a document stays together, under the last line at least', async () => {
  const [one, two] = [new Set([1]), new Set([2])]
  expect(await drawnPages(0, 20)).toEqual([one, one, one, one])
  for (const lines of [27, 28, 29, 30]) expect(await drawnPages(0, lines)).toEqual([one, two, two, two])
  expect(await drawnPages(560, 1)).toEqual([two, two, two, two])
  // There is room for the head alone.
  expect(await drawnPages(715, 5)).toEqual([two, two, two, two])
})
