/*
 * Checks the rules of repairs that need no database or screen: checklists as text, lateness, the
 * messages to customers and the rows of the slips. The tests start from repairJob, which builds a
 * small job and lets each test replace only the fields that it is about.
 */
import { expect, test } from 'vitest'
import { accessoryChoices, checklistText, readChecklist } from './ChipChecklist'
import { isRepairLate, type RepairJob } from './RepairJob'
import { repairDepositMessage, repairReadyMessage } from './repairMessages'
import { exitAmounts, repairDeviceRows } from './repairSlips'

/**
 * The casts let a job stand with only the fields that these rules read. A unit price above 0 gives
 * one item of quantity 1, so the price is also the job's total; 0 gives a job without items.
 */
function repairJob(repair: Partial<RepairJob['repair']>, unitPrice = 0): RepairJob {
  const blank = { reference: 'REP-2026-0001', deviceType: 'Téléphone', problem: 'Écran', depositAmount: 0 }
  return {
    repair: { ...blank, status: 'received', promisedAt: null, ...repair } as RepairJob['repair'],
    items: unitPrice > 0 ? [{ quantity: 1, unitPrice } as RepairJob['items'][number]] : [],
    events: [],
    customer: null,
    technicianName: null,
    userNames: new Map(),
    profit: null,
  }
}

test('choices are kept in their own order, and the rest as it was typed', () => {
  // The picks go in as Coque, Chargeur and come out in the order of accessoryChoices. The free
  // text loses its outer spaces.
  const text = checklistText(accessoryChoices, { selected: ['Coque', 'Chargeur'], other: ' stylet ' })
  expect(text).toBe('Chargeur, Coque, stylet')
  expect(readChecklist(accessoryChoices, text)).toEqual({ selected: ['Chargeur', 'Coque'], other: 'stylet' })
})

test('a repair is late once its moment has passed, unless the device only waits for its owner', () => {
  // Months count from 0, so both moments fall on 5 January 2026, one minute apart.
  const [promisedAt, now] = [new Date(2026, 0, 5, 18), new Date(2026, 0, 5, 18, 1)]
  const late = (status: RepairJob['repair']['status']) => isRepairLate(repairJob({ status, promisedAt }), now)
  expect([late('waiting_parts'), late('ready'), late('delivered')]).toEqual([true, false, false])
  // At the promised moment itself the repair isn't late yet.
  expect(isRepairLate(repairJob({ promisedAt }), promisedAt)).toBe(false)
})

test('the customer is told what there is to say', () => {
  expect(repairDepositMessage(repairJob({ brand: 'Tecno' }), 'Korvalo').split('\n')).toEqual([
    '*Korvalo*',
    'Bonjour Client de passage,',
    'Nous avons bien reçu votre Tecno pour réparation.',
    'N° de dépôt : *REP-2026-0001*',
    'Panne : Écran',
    '',
    "Nous vous prévenons dès qu'il est prêt. Merci ! 🙏",
  ])
  const ready = repairReadyMessage(repairJob({ status: 'ready', depositAmount: 2000 }, 5000), 'Korvalo')
  // `\s` also matches the no-break spaces that number formatting may put between thousands. The
  // rest to pay is 5000 - 2000 = 3000.
  expect(ready).toMatch(/\nMontant : 5\s000 FCFA\nReste à payer : 3\s000 FCFA\n/)
  expect(repairReadyMessage(repairJob({ status: 'unrepairable' }), 'Korvalo')).toContain('réparé.\n\nVous pouvez')
})

test('a slip names the kind of device, and again when nothing more is known', () => {
  const device = (repair: Partial<RepairJob['repair']>) => repairDeviceRows(repairJob(repair))[0]
  expect(device({ model: 'Galaxy' })).toEqual(['Appareil', 'Téléphone · Galaxy'])
  // A brand of spaces counts as none, so the label falls back on the kind of device.
  expect(device({ brand: ' ' })).toEqual(['Appareil', 'Téléphone · Téléphone'])
})

test('the exit slip shows how the total was settled', () => {
  // The total is 15 000 in each case; only the way it was paid changes.
  const settled = (depositAmount: number, paidAmount: number, dueAmount = 0, byCreditNote = 0) => {
    const sale = { paidAmount, changeAmount: 0, dueAmount, byCreditNote }
    return exitAmounts(repairJob({ depositAmount }, 15_000), sale).map(({ label, value }) => `${label} ${value}`)
  }
  expect(settled(5000, 15_000)).toEqual(['Acompte versé 5000', 'Payé au retrait 10000'])
  // The paid amount includes the advance and the credit note: 15 000 - 5000 - 4000 leaves 6000 for
  // the counter.
  expect(settled(5000, 15_000, 0, 4000)).toEqual(['Acompte versé 5000', 'Avoir déduit 4000', 'Payé au retrait 6000'])
  expect(settled(5000, 5000, 10_000)).toEqual(['Acompte versé 5000', 'Reste dû (crédit) 10000'])
  // Only 15 000 of the advance was needed, so nothing was paid at pickup and 5000 goes back.
  expect(settled(20_000, 15_000)).toEqual(['Acompte versé 20000', 'Acompte rendu 5000'])
})
