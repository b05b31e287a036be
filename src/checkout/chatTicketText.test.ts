/*
 * Checks the chat ticket by comparing whole texts or their ends, because blank lines and the
 * absence of a line matter as much as the figures. The helpers build only the fields that the text
 * reads and cast the rest away.
 */
import { expect, test } from 'vitest'
import type { PaymentMethod, Sale, SaleItem } from '../data/db/tables'
import { chatTicketText } from './chatTicketText'
import type { SaleDetails, SalePaymentLine } from './host/SaleRepository'

/**
 * The slug sets an insurer's part apart from the customer's own payments; for other methods the
 * name serves as slug.
 */
const paid = (name: string, amount: number, reference: string | null = null) =>
  ({
    method: { name, slug: name === 'Tiers payant' ? 'tiers-payant' : name } as PaymentMethod,
    payment: { amount, reference },
  }) as SalePaymentLine
/**
 * The subtotal of 4999.5 and the quantity of 1.5 show rounding and the decimal comma.
 */
const details = (sale: Partial<Sale>, payments: SalePaymentLine[]): SaleDetails => ({
  sale: {
    ...{ reference: 'TKT1', createdAt: new Date('2026-12-21T09:07'), total: 5000, paidAmount: 5000 },
    ...{ discountAmount: 0, taxAmount: 0, changeAmount: 0, dueAmount: 0, ...sale },
  } as Sale,
  items: [{ quantity: 1.5, productName: 'Sirop', subtotal: 4999.5 } as SaleItem],
  payments,
  customer: null,
  refunded: 0,
})
/**
 * The spaces around address and phone have to be gone from the last line.
 */
const shop = { name: 'Pharmacie', address: ' Cocody ', phone: ' 27 22 ' }

test('a ticket by chat tells all that the paper one does', () => {
  const sale = { discountAmount: 500, taxAmount: 500, paidAmount: 6000, changeAmount: 1500, dueAmount: 500 }
  // Espèces comes twice but is named once: 2000 + 500 + 500 make the 3000 paid. The insurer's part
  // of 0 gets no line.
  const payments = [
    paid('Espèces', 2000),
    paid('Wave', 500),
    paid('Espèces', 500),
    paid('Tiers payant', 3000, 'CMU 70 %'),
    paid('Tiers payant', 0, 'MUGEF-CI 80 %'),
  ]
  // Amounts are grouped with a narrow no-break space, replaced here so that the expected text can
  // be typed with plain ones. Of the change of 1500, the voucher takes 500 and 1000 remains in
  // cash.
  expect(
    chatTicketText(details(sale, payments), shop, { amount: 500, link: 'https://x' }).replaceAll('\u202f', ' '),
  ).toBe(
    `*Pharmacie*
Ticket TKT1 du 21/12/2026 à 09:07

1,5 × Sirop : 5 000 FCFA

Remise : -500 FCFA
Taxes : 500 FCFA
*Total : 5 000 FCFA*
CMU 70 % : -3 000 FCFA
Payé (Espèces, Wave) : 3 000 FCFA
Monnaie rendue : 1 000 FCFA
🪙 *Votre monnaie Olvex : 500 FCFA* — récupérez-la sur votre numéro : https://x
*Reste à payer : 500 FCFA*

Merci pour votre achat ! 🙏
Cocody · Tél. 27 22`,
  )
})

test('what an insurer paid whole says nothing of the customer’s money; an unknown shop ends with the thanks', () => {
  const text = chatTicketText(details({}, [paid('Tiers payant', 5000)]), { name: 'Korvalo', address: null, phone: '' })
  expect(text).not.toContain('Payé')
  // Without address and phone the last line is empty, and must not leave a line break behind.
  expect(text.endsWith('Tiers payant : -5\u202f000 FCFA\n\nMerci pour votre achat ! 🙏')).toBe(true)
})

test('change in coins alone leaves no gap before the thanks', () => {
  const text = chatTicketText(details({ paidAmount: 5200, changeAmount: 200 }, [paid('Espèces', 5200)]), shop)
  expect(text).toContain('Monnaie rendue : 200 FCFA\n\nMerci')
})

test('a cancelled sale neither asks for money nor thanks for it', () => {
  const sale = { status: 'cancelled', dueAmount: 500, changeAmount: 100 } as const
  const text = chatTicketText(details(sale, [paid('Espèces', 4600)]), shop, { amount: 100, link: 'https://x' })
  // The s flag lets the dot run across lines, so the pattern fixes the start, the total and the
  // end, with nothing between the total and the address.
  expect(text).toMatch(/^ANNULÉE\n\*Pharmacie\*.*Total : 5\s000 FCFA\*\n\nCocody · Tél. 27 22$/s)
})
