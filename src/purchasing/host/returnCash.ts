import { currentUserId } from '../../auth/host/demandRight'
import { userNames } from '../../auth/host/userNames'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { CashMovement } from '../../data/db/tables'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'

/** What was taken out of a till for a supplier, and whose till has it back; null when that is closed. */
export interface ReturnedCash {
  amount: number
  tillOf: string | null
}

type TakenCash = Pick<CashMovement, 'cashRegisterId' | 'amount' | 'reason' | 'reference'>

/** Into the till that it was taken from. Once that is counted, what was really paid is known to be out of it. */
export function returnCash(db: AppDatabase, { cashRegisterId, amount, reason, reference }: TakenCash): ReturnedCash {
  const registers = new CashRegisterRepository(db)
  const till = registers.findRegister(cashRegisterId)
  if (till?.status !== 'open') return { amount, tillOf: null }
  registers.addMovement(till.id, { category: 'other_in', amount, reason, reference, userId: currentUserId() })
  return { amount, tillOf: userNames(db).get(till.userId) ?? '' }
}
