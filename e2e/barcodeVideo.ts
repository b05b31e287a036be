const width = 640
const height = 360
const moduleWidth = 4

/** A film (Y4M) that shows one EAN-13 a second, as a camera would see them. */
export function barcodeVideo(codes: string[]): Buffer {
  const colours = Buffer.alloc((width * height) / 2, 128)
  const pictures = codes.flatMap(code => [Buffer.from('FRAME\n'), picture(code), colours])
  return Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F1:1 Ip A1:1 C420jpeg\n`), ...pictures])
}

function picture(code: string): Buffer {
  const bars = ean13Modules(code)
  const left = Math.floor((width - bars.length * moduleWidth) / 2)
  const row = Buffer.alloc(width, 235)
  for (const [index, bar] of [...bars].entries()) {
    if (bar === '1') row.fill(16, left + index * moduleWidth, left + (index + 1) * moduleWidth)
  }
  const margin = Buffer.alloc(width * 60, 235)
  return Buffer.concat([margin, ...Array(height - 120).fill(row), margin])
}

const digits = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ')
/** Which of the six left digits are written the other way round tells the first digit. */
const parities = '000000 001011 001101 001110 010011 011001 011100 010101 010110 011010'.split(' ')

function ean13Modules(code: string): string {
  const [first, ...others] = [...code].map(Number) as [number, ...number[]]
  const right = (digit: number) => [...(digits[digit] as string)].map(bar => 1 - Number(bar)).join('')
  const mirrored = (digit: number) => [...right(digit)].reverse().join('')
  const left = others.slice(0, 6).map((digit, at) => (parities[first]?.[at] === '1' ? mirrored(digit) : digits[digit]))
  return `101${left.join('')}01010${others.slice(6).map(right).join('')}101`
}
