/*
 * Pins the exact texts and bytes of receipt printing: how amounts and typed text become printable,
 * how they break into columns, and which commands a writer gathers for them. Bytes are compared as
 * upper-case hex, so a superfluous command fails a test as much as a wrong one. Writers aren't
 * shared between tests, since each remembers the style it last set.
 */
import { expect, test } from 'vitest'
import { ColumnLayout } from './ColumnLayout'
import { cleanPrinterText, formatFcfa } from './printerText'
import { drawerPulse, ReceiptWriter } from './ReceiptWriter'

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex').toUpperCase()

// Halves round away from zero, and an amount that rounds to nothing keeps its minus.
test.each([
  [5000000, '5 000 000 FCFA'],
  [999.5, '1 000 FCFA'],
  [-2500.5, '-2 501 FCFA'],
  [0, '0 FCFA'],
  [-0.4, '-0 FCFA'],
])('%d is %s on a ticket', (amount, text) => expect(formatFcfa(amount)).toBe(text))

test('only printable signs reach a printer, whatever was typed', () => {
  expect(cleanPrinterText('Crème brûlée – 2\u202f€… Œuf « ça » l’a')).toBe('Creme brulee - 2 EUR... OEuf " ca " l\'a')
  expect(cleanPrinterText('Fentanyl® 25 µg/h, 50 μg/h')).toBe('Fentanyl 25 ug/h, 50 ug/h')
  expect(cleanPrinterText('Cre\u0300me \u202a+225 07\u202c')).toBe('Creme +225 07')
  // Escape and carriage return each become a question mark, so typed text can't start a command;
  // the line feed stays as a break.
  expect(cleanPrinterText('a\x1bp0\r\n😀Ÿæ\tb')).toBe('a?p0?\n??? b')
})

test('texts break between words and keep their columns', () => {
  const layout = new ColumnLayout(32)
  expect(layout.wrap('x'.repeat(40))).toEqual(['x'.repeat(32), 'x'.repeat(8)])
  expect(layout.wrap('un  deux\n\ntrois ')).toEqual(['un deux', 'trois'])
  expect(layout.wrap(' \n ')).toEqual([''])
  // The value takes 14 of 32 signs: its space and the 9 signs of the last line still fit beside
  // it.
  expect(layout.twoColumns('Paracetamol 500 mg boite de 16 comprimes', 'x2  1 500 FCFA')).toEqual([
    'Paracetamol 500 mg boite de 16',
    'comprimes         x2  1 500 FCFA',
  ])
  expect(layout.twoColumns('x'.repeat(30), '500 FCFA')).toEqual(['x'.repeat(30), '500 FCFA'.padStart(32)])
  expect(layout.twoColumns('', '500 FCFA')).toEqual(['500 FCFA'.padStart(32)])
  expect(layout.twoColumns('Total', 'y'.repeat(33))).toEqual(['Total', 'y'.repeat(33)])
})

// C and D stand 40 spaces apart because font B has 42 columns here. The barcode's length 06 counts
// {B and the doubled brace.
test('a printer is told what changes, and nothing twice', () => {
  const writer = new ReceiptWriter('mm58')
  writer.writeLine('A', { bold: true, align: 'center', width: 2 })
  writer.writeLine('B', { bold: true, align: 'center', width: 2 })
  writer.writeRow('C', 'D', { font: 'B' })
  writer.writeBarcode('code128', 'R{1', 70)
  writer.writeLine('E')
  writer.feed(1)
  writer.cut()
  expect(hex(writer.ticket())).toBe(
    [
      '1B240000 1B6131 1B4501 1B4D00 1D2110 1C2E 41 0A',
      '1B240000 1C2E 42 0A',
      `1B240000 1B6130 1B4500 1B4D01 1D2100 1C2E 43 ${'20'.repeat(40)} 44 0A`,
      '1B6131 1D4802 1D6846 1D6B49 06 7B42527B7B31',
      '1B240000 1B6130 1B4D00 1C2E 45 0A',
      '1B6401 0A0A0A0A0A 1D5630',
    ]
      .join('')
      .replaceAll(' ', ''),
  )
  expect(() => writer.writeBarcode('code128', 'R\x1bp0', 70)).toThrow('Code-barres non imprimable : R?p0')
  expect([drawerPulse(2), drawerPulse(5)].map(hex)).toEqual(['1B70303330', '1B70313330'])
})

// 13 signs take 11 × 13 + 35 = 178 modules: at three dots 534, too many for 384 but not for 576,
// at two 356. Without a width command, match gives null.
test.each([
  ['mm58', 'REP-2027-0001', ['1D7702', '1D7703']],
  ['mm80', 'REP-2027-0001', null],
  ['mm58', 'REF-1', null],
] as const)('on %s paper, the bars of %s are made narrower for as long as %j says', (paper, code, widths) => {
  const writer = new ReceiptWriter(paper)
  writer.writeBarcode('code128', code, 70)
  expect(hex(writer.ticket()).match(/1D770./g)).toEqual(widths)
})

// At two dots a module, 14 signs take 378 of the 384 dots, 15 would take 400.
test('a code that no bar is fine enough for is refused', () => {
  const write = (length: number) => new ReceiptWriter('mm58').writeBarcode('code128', 'A'.repeat(length), 70)
  expect(() => write(14)).not.toThrow()
  expect(() => write(15)).toThrow(`Code-barres trop long pour ce papier : ${'A'.repeat(15)}`)
})

// Row 9 is the second bit of a column's second byte, hence 40; row 24 opens another band, whose
// remaining rows stay white.
test('a picture prints in bands of 24 rows', () => {
  const writer = new ReceiptWriter('mm80')
  writer.writeImage({ width: 2, height: 25, isBlack: (x, y) => x === 0 && [0, 9, 24].includes(y) })
  expect(hex(writer.ticket())).toBe(
    '1B61311B61311B3300 1B2A210200 804000 000000 0A 1B2A210200 800000 000000 0A 1B32'.replaceAll(' ', ''),
  )
})
