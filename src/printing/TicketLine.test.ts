/*
 * Sends one list of lines both to the receipt printer and to a page, and checks that the order
 * holds on paper and that only the page keeps accents.
 */
import { expect, test } from 'vitest'
import { type TicketLine, textTicket } from './TicketLine'
import { linesOnPaper } from './testPaper'
import { textTicketDocument } from './textTicketDocument'

const lines: TicketLine[] = [
  { kind: 'text', text: 'BON DE DÉPÔT', large: true, centered: true },
  { kind: 'rule' },
  { kind: 'labelValue', label: 'Client', value: 'Awa Koné', bold: true },
  { kind: 'barcode', data: 'REP2701010001' },
  { kind: 'feed' },
]

test('a text ticket prints its lines in their order', () => {
  expect(linesOnPaper(textTicket(lines, 'mm58'))).toEqual([
    'BON DE DEPOT',
    '-'.repeat(32),
    'Client                  Awa Kone',
    '[{BREP2701010001]',
  ])
  const hex = Buffer.from(textTicket(lines, 'mm80')).toString('hex')
  // 0f counts the 13 signs of the code and the {B before them. At 534 of 576 dots it needs no
  // narrower bars, so no width command comes between.
  expect(hex).toContain('1b6131' + '1d4802' + '1d6846' + '1d6b490f7b42')
  // The first feed is the list's own last line, the second the one that ends every ticket.
  expect(hex).toMatch(/1b6402(1b6402)0a0a0a0a0a1d5630$/)
})

test('on a page it keeps its accents', () => {
  const { content } = textTicketDocument(lines)
  expect(JSON.stringify(content)).toContain('"text":"BON DE DÉPÔT","fontSize":14,"bold":true,"alignment":"center"')
})
