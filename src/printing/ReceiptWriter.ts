import type { Bitmap } from './Bitmap'
import { ColumnLayout } from './ColumnLayout'
import type { DrawerPin, PrinterPaperSize } from './PrinterConfig'
import { cleanPrinterText } from './printerText'

export interface TextStyle {
  bold?: boolean
  align?: keyof typeof alignments
  /** 2 doubles it. */
  height?: 1 | 2
  width?: 1 | 2
  /** B is the smaller one. */
  font?: 'A' | 'B'
}

const [ESC, GS, FS, LF] = [0x1b, 0x1d, 0x1c, 0x0a]
const alignments = { left: 0x30, center: 0x31, right: 0x32 }
const columns = { mm58: { A: 32, B: 42 }, mm80: { A: 48, B: 64 } }
export const paperDots = { mm58: 384, mm80: 576 }

/** Puts a ticket together, line by line, as the ESC/POS commands that its printer understands. */
export class ReceiptWriter {
  private readonly commands: Uint8Array[] = []
  /** What the printer is set to by now: only what differs is sent. */
  private current: TextStyle = { bold: false, align: 'left', height: 1, width: 1 }

  constructor(private readonly paper: PrinterPaperSize) {}

  writeLine(text: string, style: TextStyle = {}): void {
    this.writeTexts(this.columnsFor(style).wrap(cleanPrinterText(text)), style)
  }

  /** A label and its value, which stands flush right. */
  writeRow(left: string, right: string, style: Omit<TextStyle, 'align'> = {}): void {
    this.writeTexts(this.columnsFor(style).twoColumns(cleanPrinterText(left), cleanPrinterText(right)), style)
  }

  writeRule(sign = '-'): void {
    this.writeTexts([sign.repeat(columns[this.paper].A)], {})
  }

  writeBytes(...bytes: number[]): void {
    this.commands.push(Uint8Array.from(bytes))
  }

  private center(): void {
    this.setStyle({ ...this.current, align: 'center' })
  }

  writeImage(picture: Bitmap): void {
    this.center()
    this.commands.push(imageCommands(picture))
  }

  /** With its text below. Code 128 takes any sign of ASCII, and names its own set and shifts after a brace. */
  writeBarcode(kind: 'ean13' | 'code128', code: string, height: number): void {
    if (!/^[\x20-\x7e]+$/.test(code)) throw new Error(`Code-barres non imprimable : ${cleanPrinterText(code)}`)
    const data = new TextEncoder().encode(kind === 'ean13' ? code : `{B${code.replaceAll('{', '{{')}`)
    this.center()
    // A printer leaves out a code that is wider than its paper: the finest bars then take two dots, not three.
    const fits = (dots: number) => kind === 'ean13' || dots * (11 * code.length + 35) <= paperDots[this.paper]
    if (!fits(2)) throw new Error(`Code-barres trop long pour ce papier : ${code}`)
    const isNarrow = !fits(3)
    if (isNarrow) this.writeBytes(GS, 0x77, 2)
    this.writeBytes(GS, 0x48, 2, GS, 0x68, height, GS, 0x6b, kind === 'ean13' ? 0x43 : 0x49, data.length, ...data)
    if (isNarrow) this.writeBytes(GS, 0x77, 3)
  }

  feed(lines: number): void {
    this.writeBytes(ESC, 0x64, lines)
  }

  cut(): void {
    this.writeBytes(LF, LF, LF, LF, LF, GS, 0x56, 0x30)
  }

  ticket(): Uint8Array {
    return joined(this.commands)
  }

  private columnsFor({ font = 'A', width = 1 }: TextStyle): ColumnLayout {
    return new ColumnLayout(Math.floor(columns[this.paper][font] / width))
  }

  private writeTexts(lines: string[], style: TextStyle): void {
    for (const line of lines) {
      this.writeBytes(ESC, 0x24, 0, 0)
      this.setStyle({ ...style, font: style.font ?? 'A' })
      this.writeBytes(FS, 0x2e, ...new TextEncoder().encode(line), LF)
    }
  }

  private setStyle({ bold = false, align = 'left', height = 1, width = 1, font }: TextStyle): void {
    const now = this.current
    if (align !== now.align) this.writeBytes(ESC, 0x61, alignments[align])
    if (bold !== now.bold) this.writeBytes(ESC, 0x45, bold ? 1 : 0)
    if (font !== now.font) this.writeBytes(ESC, 0x4d, font === 'B' ? 1 : 0)
    if (height !== now.height || width !== now.width) this.writeBytes(GS, 0x21, height - 1 + 16 * (width - 1))
    this.current = { bold, align, height, width, font }
  }
}

export function drawerPulse(pin: DrawerPin): Uint8Array {
  return Uint8Array.of(ESC, 0x70, pin === 5 ? 0x31 : 0x30, 0x33, 0x30)
}

const bandHeight = 24

/** In bands of 24 rows of dots, which follow each other without a gap. */
function imageCommands({ width, height, isBlack }: Bitmap): Uint8Array {
  const bands = Array.from({ length: Math.ceil(height / bandHeight) }, (_, band) => {
    const dots = new Uint8Array(width * 3)
    for (let x = 0; x < width; x++) {
      for (let row = 0; row < bandHeight; row++) {
        const y = band * bandHeight + row
        if (y < height && isBlack(x, y)) dots[x * 3 + (row >> 3)]! |= 0x80 >> (row & 7)
      }
    }
    return [Uint8Array.of(ESC, 0x2a, 33, width & 0xff, width >> 8), dots, Uint8Array.of(LF)]
  })
  return joined([Uint8Array.of(ESC, 0x61, alignments.center, ESC, 0x33, 0), ...bands.flat(), Uint8Array.of(ESC, 0x32)])
}

function joined(parts: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let place = 0
  for (const part of parts) {
    whole.set(part, place)
    place += part.length
  }
  return whole
}
