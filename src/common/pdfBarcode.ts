import bwip from 'bwip-js/generic'
import type { Content } from 'pdfmake/interfaces'

export type BarcodeKind = 'ean13' | 'ean8' | 'code128'

/** A scanner finds the bars by the white at both ends. */
const quietUnits = 10

/** A bar code that fills its place, with its text below the bars. */
export function pdfBarcode(
  kind: BarcodeKind,
  code: string,
  place: { width: number; height: number; fontSize: number },
) {
  const { width, height, fontSize } = place
  // Black bars and white ones by turns, in units of the finest.
  const [{ sbs }] = bwip.raw(kind, code, '') as unknown as [{ sbs: number[] }]
  const unit = width / (sbs.reduce((sum, bar) => sum + bar, 0) + 2 * quietUnits)
  let x = quietUnits * unit
  const bars = sbs.flatMap((bar, index) => {
    const start = x
    x += bar * unit
    if (index % 2 === 1) return []
    return { type: 'rect', x: start, y: 0, w: bar * unit, h: height - fontSize * 1.25, color: 'black' } as const
  })
  // Their places are given from the left, whatever stands around them.
  return {
    stack: [
      { canvas: bars, alignment: 'left' },
      { text: code, fontSize, alignment: 'center' },
    ],
  } satisfies Content
}
