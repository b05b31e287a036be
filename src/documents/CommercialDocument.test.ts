/*
 * Checks the figures and words of printed documents without making a PDF: the tax per rate is
 * compared as numbers, and the layout is searched as text for what must and must not appear.
 */
import { expect, test } from 'vitest'
import { readShopInfo } from '../settings/ShopInfo'
import { type CommercialDocument, commercialDocument, taxByRate } from './CommercialDocument'

const line = (quantity: number, unitPrice: number, taxRate: number) => ({
  description: 'Sirop',
  quantity,
  unitPrice,
  taxRate,
})
/**
 * 103 + 501 + 103 + 250 = 957, where 0.5 × 1001 = 500.5 counts as 501. The taxes are 19 + 19 + 14
 * = 52.
 */
const document: CommercialDocument = {
  kind: 'invoice',
  number: 'FAC-2027-0001',
  date: new Date(2027, 0, 1),
  clientName: 'Client comptant',
  lines: [line(1, 103, 18), line(0.5, 1001, 0), line(1, 103, 18), line(1, 250, 5.5)],
  subtotal: 957,
  discount: 0,
  taxAmount: 52,
  total: 1009,
}

const header = {
  name: 'Pharmacie',
  address: '',
  phone: null,
  logo: null,
  shopInfo: readShopInfo('{"paymentDetails":"Par virement","invoiceFooter":"Merci"}'),
}

/**
 * Joins the texts in the order of the layout, so a test can also check what stands next to what.
 * The footer is not part of content and is not seen here.
 */
function texts(changes: Partial<CommercialDocument>): string {
  const { content } = commercialDocument({ document: { ...document, ...changes }, header })
  return [...JSON.stringify(content).matchAll(/"text":"([^"]*)"/g)].map(([, text]) => text).join('|')
}

test('the taxes of a document add up to its total: a sale rounds line by line, a quote once', () => {
  expect([...taxByRate(document)]).toEqual([
    [18, 38],
    [5.5, 14],
  ])
  // 37.08 at 18 % and 11.44 at 5.5 % make 48.52, which rounds to 49: after 37, the second rate
  // shows 12.
  const lines = [line(1, 103, 18), line(1, 103, 18), line(1, 208, 5.5)]
  expect([...taxByRate({ kind: 'quote', lines })]).toEqual([
    [18, 37],
    [5.5, 12],
  ])
})

test('a document names what there is, and nothing else', () => {
  const invoice = texts({})
  expect(invoice).toContain('|Sirop|0,5|1\u202f001 FCFA|-|501 FCFA|')
  expect(invoice).toContain('|TVA 18 %|38 FCFA|TVA 5,5 %|14 FCFA|Total TTC|1\u202f009 FCFA|Arrêtée la présente facture')
  expect(invoice).not.toMatch(/Remise|Exonéré|Déjà payé|Reste|Notes|Tél|Bon pour accord/)

  expect(invoice).toMatch(/Règlement.*Par virement.*Merci/)
  const cancelled = texts({ isCancelled: true })
  expect(cancelled).toMatch(/^ANNULÉE\|/)
  expect(cancelled).not.toMatch(/Par virement|Merci/)

  const quote = texts({ kind: 'quote', lines: [], taxAmount: 0, discount: 1500, validUntil: new Date(2027, 1, 1) })
  expect(quote).toContain("DEVIS|N°|FAC-2027-0001|Date|01/01/2027|Valable jusqu'au|01/02/2027|")
  expect(quote).toContain('|Remise|-1\u202f500 FCFA|TVA|Exonéré|')
  expect(quote).toContain('Bon pour accord')
})
