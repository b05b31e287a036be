import { currentUserId } from '../../auth/host/demandRight'
import type { CashMovement, CashRegister } from '../../data/db/tables'
import type { CashSessionReport } from '../CashSessionReport'
import type { CashRegisterRepository, CashSessionListItem } from './CashRegisterRepository'

/** The signed-in user's own drawer, and the reports of all. */
export class TillCalls {
  constructor(private readonly registers: CashRegisterRepository) {}

  openRegister(openingAmount: number): CashRegister {
    return this.registers.openRegister(currentUserId(), openingAmount)
  }

  addMovement(registerId: number, movement: Pick<CashMovement, 'category' | 'amount' | 'reason'>): void {
    const userId = currentUserId()
    this.registers.demandOpenRegister(registerId, userId)
    this.registers.addMovement(registerId, { ...movement, userId })
  }

  closeRegister(registerId: number, counted: number, notes: string | null): CashSessionReport {
    this.registers.demandOpenRegister(registerId, currentUserId())
    this.registers.closeRegister(registerId, counted, notes)
    return this.registers.buildSessionReport(registerId)
  }

  sessionReport(registerId: number): CashSessionReport {
    return this.registers.buildSessionReport(registerId)
  }

  recentSessions(): CashSessionListItem[] {
    return this.registers.recentSessions()
  }
}
