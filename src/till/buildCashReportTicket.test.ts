/*
 * Checks the cash report as text on narrow paper, once for an open session and once for a closed
 * one. Both tests start from the same records; print lays the changes over them, has
 * sessionFigures work out the amounts, builds the ticket and reduces it to plain lines for
 * comparison.
 */
import { expect, test } from 'vitest'
import type { CashMovement, CashRegister, PaymentMethod } from '../data/db/tables'
import { linesOnPaper } from '../printing/testPaper'
import { buildCashReportTicket } from './buildCashReportTicket'
import { type SessionRecords, sessionFigures } from './CashSessionReport'

const open = { id: 7, status: 'open', openedAt: new Date(2027, 0, 4, 8), openingAmount: 10_000 }
const register = { ...open, closedAt: null, closingAmount: null, expectedAmount: null, notes: null } as CashRegister
/**
 * Customers handed over 13 000 in cash and got 1 000 back, which makes 12 000, just the sales
 * total, so no credit line is printed.
 */
const records: SessionRecords = {
  register,
  userName: 'Awa Koné',
  paymentMethods: new Map([[1, { name: 'Espèces', isCash: true } as PaymentMethod]]),
  ...{ salesCount: 2, salesTotal: 12_000, discountTotal: 0, cancelledCount: 0, cancelledTotal: 0 },
  paymentsByMethodId: new Map([[1, 13_000]]),
  creditCollectedByMethodId: new Map(),
  ...{ changeGiven: 1_000, voucherChange: 0, cancelledVoucherChange: 0, refundCount: 0, refundTotal: 0, movements: [] },
}
const head = { name: 'Pharmacie du Plateau', address: 'Plateau' }

/** Without what stands above the sales. */
function print(changes: Partial<SessionRecords> = {}, isDuplicate = false) {
  // Merged before the figures are worked out, so that these follow the changes. The merge is
  // shallow: a changed register has to be given whole.
  const session = { ...records, ...changes }
  const lines = linesOnPaper(
    buildCashReportTicket({ ...session, ...sessionFigures(session) }, 'mm58', head, isDuplicate),
  )
  // The first wide gap in a line becomes a bar, so the tests don't depend on column widths. Blank
  // lines and dashed rules go, while rules of equal signs stay.
  return lines.map(line => line.replace(/ {2,}/, ' | ')).filter(line => line && !line.startsWith('---'))
}

test('an open session prints what the drawer should hold', () => {
  const lines = print()
  // With its stars the title has 34 characters, two more than the line holds, so it wraps.
  expect(lines.slice(3, 8)).toEqual([
    '*** RAPPORT X (CAISSE OUVERTE)',
    '***',
    '================================',
    'Session n. 7',
    'Caissier: Awa Kone',
  ])
  // The time of printing differs at each run, so only its label is checked.
  expect(lines[9]).toMatch(/^Edite le: /)
  expect(lines.slice(10)).toEqual([
    'VENTES',
    'Nombre de ventes | 2',
    "Chiffre d'affaires | 12 000 FCFA",
    'ENCAISSEMENTS',
    'Especes | 12 000 FCFA',
    'ESPECES',
    'Fond de caisse | 10 000 FCFA',
    '+ Ventes en especes | 12 000 FCFA',
    'ATTENDU | 22 000 FCFA',
    '================================',
  ])
})

test('a closed one prints the count, to be signed', () => {
  const expense = { type: 'out', category: 'expense', amount: 500, reason: 'Taxi' } as CashMovement
  // The stored amount is what the open session would give, 10 000 + 12 000, less the 500 for the
  // taxi. The count of 23 000 is then 1 500 over it.
  const closed = { status: 'closed' as const, closedAt: new Date(2027, 0, 4, 20), expectedAmount: 21_500 }
  const lines = print(
    { movements: [expense], register: { ...register, ...closed, closingAmount: 23_000, notes: 'Billet trouvé' } },
    true,
  )
  expect(lines).toContain('*** RAPPORT Z - CLOTURE ***')
  expect(lines).toContain('- DUPLICATA -')
  expect(lines).toContain('Cloture: 04/01/2027 20:00')
  expect(lines.slice(lines.indexOf('- Sorties | 500 FCFA') + 1)).toEqual([
    'ATTENDU | 21 500 FCFA',
    'COMPTE | 23 000 FCFA',
    'ECART | +1 500 FCFA',
    'ENTREES / SORTIES',
    'Depense - Taxi | -500 FCFA',
    '================================',
    'Notes: Billet trouve',
    'Signature caissier :',
    'Signature responsable :',
  ])
})
