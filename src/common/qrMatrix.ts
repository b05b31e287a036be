import bwip from 'bwip-js/generic'

export interface QrMatrix {
  /** Modules per side. */
  moduleCount: number
  isDark: (row: number, column: number) => boolean
}

/** The smallest QR code that holds the text and can still be read when a seventh of it is damaged. */
export function qrMatrix(text: string): QrMatrix {
  const [symbol] = bwip.raw('qrcode', text, 'eclevel=M') as { pixs: number[]; pixx: number }[]
  const { pixs, pixx: moduleCount } = symbol!
  return { moduleCount, isDark: (row, column) => pixs[row * moduleCount + column] === 1 }
}
