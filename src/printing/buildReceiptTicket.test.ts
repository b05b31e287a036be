/*
 * Prints a sample sale through buildReceiptTicket and compares the lines that linesOnPaper reads
 * back from the bytes. One plain cash sale serves as the base, and the tests pass only the fields
 * that differ, so a change to it moves the expected lines throughout. The first test pins the
 * whole layout; the table looks just at the amounts. The QR image is also checked dot by dot,
 * without a ticket around it.
 */
import { expect, test } from 'vitest'
import { qrMatrix } from '../common/qrMatrix'
import { buildReceiptTicket, renderQrImage } from './buildReceiptTicket'
import type { ReceiptData } from './ReceiptData'
import { linesOnPaper } from './testPaper'

const head = { name: 'Pharmacie du Plateau', address: 'Plateau, Abidjan', phone: '27 20 00 00 00' }
/**
 * The figures agree with each other: 3000 + 250 + 1500 = 4750, and 5000 paid leaves 250 change.
 * The date is built from local parts, with month 0 for January, so the ticket reads 01/01/2027
 * 09:05 in whatever time zone the tests run.
 */
const sale: ReceiptData = {
  number: 'TKT2701010001',
  date: new Date(2027, 0, 1, 9, 5),
  customerName: 'Client Comptoir',
  lines: [
    { name: 'Doliprane 1 000 mg', quantity: 2, total: 3000 },
    { name: 'Compresses stériles', quantity: 0.5, total: 250, unitLabel: 'Boîte' },
    { name: 'Vitamine C', quantity: 10, total: 1500, unitLabel: 'Détail' },
  ],
  subtotal: 4750,
  discount: 0,
  discountPercent: 0,
  promotionDiscount: 0,
  tax: 0,
  total: 4750,
  paid: 5000,
  change: 250,
  due: 0,
  paymentLabel: 'Especes',
  isDuplicate: false,
  insurerParts: [],
}
/**
 * The changes are spread over the sale, so a field given here replaces the base value and the rest
 * stays.
 */
const print = async (changes: Partial<ReceiptData> = {}) =>
  linesOnPaper(await buildReceiptTicket({ ...sale, ...changes }, 'mm58', head))
/** Between the lines and the thanks. */
const amounts = async (changes: Partial<ReceiptData>) =>
  (await print(changes)).slice(12, -2).map(line => line.replace(/ {2,}/, ' | '))

test('a sale on paper', async () => {
  // Accents are gone on paper, and quantities and amounts are padded to the widest of their
  // column. The positions matter below: the rule that follows the sold lines has index 12, which
  // is where amounts starts cutting.
  expect(await print()).toEqual([
    'PHARMACIE DU',
    'PLATEAU',
    'Plateau, Abidjan',
    'Tel: 27 20 00 00 00',
    '--------------------------------',
    'No: TKT2701010001 01/01/2027 09:05',
    '--------------------------------',
    'Doliprane 1 000 mg',
    '                  x2  3 000 FCFA',
    'Compresses steriles (Boite)',
    '                x0,5    250 FCFA',
    'Vitamine C       x10  1 500 FCFA',
    '--------------------------------',
    'TOTAL                 4 750 FCFA',
    'Especes:                        5 000 FCFA',
    'Monnaie:                250 FCFA',
    '--------------------------------',
    'Merci et a bientot!',
  ])
})

// arrayContaining asks only that the listed lines be there, so the total and other lines may stand
// between them. In the insurers case 3000 + 750 are covered, which leaves 1000 of the 4750 both as
// the patient's part and as cash.
test.each<[string, Partial<ReceiptData>, string[]]>([
  [
    'a discount in percent and taxes',
    { discount: 475, discountPercent: 10, tax: 90 },
    ['Sous-total: | 4 750 FCFA', 'Remise 10%: | -475 FCFA', 'Taxes: | 90 FCFA'],
  ],
  [
    'a promotion',
    { promotionName: 'Rentrée', promotionDiscount: 500 },
    ['Sous-total: | 4 750 FCFA', 'Promo Rentree: | -500 FCFA'],
  ],
  [
    'insurers',
    {
      insurerParts: [
        { name: 'MUGEFCI', amount: 3000 },
        { name: 'CNPS', amount: 750 },
      ],
      paid: 4750,
      change: 0,
    },
    ['MUGEFCI | -3 000 FCFA', 'CNPS | -750 FCFA', 'PART PATIENT | 1 000 FCFA', 'Especes: | 1 000 FCFA'],
  ],
  [
    'a credit note and cash',
    { creditNote: 1000, paid: 4750, change: 0 },
    ['Avoir: | 1 000 FCFA', 'Especes: | 3 750 FCFA'],
  ],
  ['a rest to pay', { paid: 750, change: 0, due: 4000 }, ['Especes: | 750 FCFA', 'Reste a payer: | 4 000 FCFA']],
  [
    'change in cash and as a voucher',
    { change: 1500, voucherLink: 'https://exemple.test/m/1', voucherAmount: 1000 },
    ['Monnaie especes: | 500 FCFA', 'Monnaie Olvex: | 1 000 FCFA', 'VOTRE MONNAIE : 1 000 FCFA'],
  ],
  ['a voucher that came to nothing', { voucherLink: 'https://exemple.test/m/1' }, ['Monnaie: | 250 FCFA']],
])('%s', async (_, changes, lines) => expect(await amounts(changes)).toEqual(expect.arrayContaining(lines)))

test('a copy says so, and a customer is named', async () => {
  const lines = await print({ isDuplicate: true, customerName: 'Awa Koné', customerPhone: '07 00', note: 'À jeun' })
  // toContain compares whole lines, so the phone must follow the name on the same line.
  for (const line of ['*** DUPLICATA ***', 'Client: Awa Kone - 07 00', 'Note: A jeun']) expect(lines).toContain(line)
  // The time of reprinting comes from the clock, so only its shape can be checked.
  expect(lines.at(-1)).toMatch(/^Reimprime: \d\d\/\d\d\/\d{4} \d\d:\d\d$/)
})

test('a cancelled sale neither asks for money nor thanks for it', async () => {
  // On a valid sale these values would print a rest to pay and a voucher with its QR code.
  const unpaid = { paid: 750, change: 0, due: 4000, voucherLink: 'https://exemple.test/m/1', voucherAmount: 200 }
  const lines = await print({ ...unpaid, isCancelled: true })
  expect(lines[0]).toBe('ANNULEE')
  // ANNULEE on top moves everything down by one, so the rule after the sold lines is now at 13.
  // Only the total and the closing rule may follow it.
  expect(lines.slice(13).map(line => line.slice(0, 5))).toEqual(['-----', 'TOTAL', '-----'])
})

test('a QR code takes two thirds of the paper at most, with a white margin', async () => {
  const link = 'https://exemple.test/monnaie/ABCD-1234'
  const { width, isBlack } = renderQrImage(qrMatrix(link), 384)
  // The code is 29 modules wide and has 4 white ones on either side, 37 in all. Two thirds of 384
  // dots are 256, and 256 / 37 leaves 6 whole dots for a module.
  expect(width).toBe(37 * 6)
  // The margin is 4 × 6 = 24 dots, so dot 23 is still white and dot 24 is the first of the code.
  // The right edge mirrors this.
  expect([isBlack(23, 24), isBlack(24, 24), isBlack(width - 25, 24), isBlack(width - 24, 24)]).toEqual([
    false,
    true,
    true,
    false,
  ])
  // Here two thirds would leave a single dot for a module, so the minimum of 3 decides.
  expect(renderQrImage(qrMatrix(link), 58).width).toBe(37 * 3)
  expect(await print({ voucherLink: link, voucherAmount: 200 })).toContain('[222 x 240]')
})

test('the drawer opens before anything prints', async () => {
  // The pattern is anchored at the first byte, so anything written ahead of the pulse fails the
  // test.
  expect(Buffer.from(await buildReceiptTicket(sale, 'mm80', head, 5)).toString('hex')).toMatch(/^1b70313330/)
})
