import type { TableCell } from 'pdfmake/interfaces'
import { expect, test } from 'vitest'
import { ending, keepEnding, linesTable } from '../../common/pdfPieces'
import { drawPdf } from './drawPdf'

/** Where the layout has put it. */
const pagesOf = (part: unknown) =>
  new Set((part as { positions: { pageNumber: number }[] }).positions.map(({ pageNumber }) => pageNumber))

test('what ends a document stays together, under the last line at least', { timeout: 20_000 }, async () => {
  const columns = [
    { title: 'Article', weight: 1 },
    { title: 'Lot', weight: 1 },
  ]
  for (let lines = 25; lines <= 30; lines++) {
    const rows = Array.from({ length: lines }, () => ['Sirop', ''])
    const table = linesTable(columns, 400, rows) as { table: { body: TableCell[][] } }
    const totals = ending(['Total', 'Cachet', 'Signature'].map(text => ({ text, margin: [0, 20] })))
    await drawPdf({ pageSize: 'A4', pageBreakBefore: keepEnding, content: [table as never, totals] })
    const last = table.table.body.at(-1)!.map(pagesOf)
    expect([lines, ...last]).toEqual([lines, pagesOf(totals), pagesOf(totals)])
    expect(pagesOf(totals).size).toBe(1)
  }
})
