import { dropApprovals } from '../../auth/host/approvals'
import { currentUser, currentUserId, demandRight } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { CashMovement, CashRegister } from '../../data/db/tables'
import { refuseNegative } from '../../link/refuseNegative'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { PrintResult } from '../../printing/PrinterLink'
import { buildCashReportTicket } from '../buildCashReportTicket'
import type { CashSessionReport } from '../CashSessionReport'
import type { CashRegisterRepository, CashSessionListItem } from './CashRegisterRepository'

/** The signed-in user's own drawer, those that were left open, and the reports of all. */
export class TillCalls {
  constructor(
    private readonly db: AppDatabase,
    private readonly registers: CashRegisterRepository,
    private readonly printers: PrinterService,
  ) {}

  openRegister(openingAmount: number): CashRegister {
    refuseNegative(openingAmount)
    return this.registers.openRegister(currentUserId(), openingAmount)
  }

  addMovement(registerId: number, movement: Pick<CashMovement, 'category' | 'amount' | 'reason'>): void {
    const userId = currentUserId()
    this.registers.demandOpenRegister(registerId, userId)
    this.registers.addMovement(registerId, { ...movement, userId })
  }

  closeRegister(registerId: number, counted: number, notes: string | null): CashSessionReport {
    if (this.abandonedSessions().some(({ register }) => register.id === registerId)) {
      demandRight('cash.movements')
      const countedBy = `Comptée par ${currentUser().name}`
      this.registers.closeRegister(registerId, counted, notes ? `${countedBy}\n${notes}` : countedBy)
    } else {
      this.registers.demandOpenRegister(registerId, currentUserId())
      this.registers.closeRegister(registerId, counted, notes)
    }
    return this.registers.buildSessionReport(registerId)
  }

  abandonedSessions(): CashSessionListItem[] {
    return this.registers.abandonedSessions(currentUserId())
  }

  sessionReport(registerId: number): CashSessionReport {
    return this.registers.buildSessionReport(registerId)
  }

  recentSessions(): CashSessionListItem[] {
    return this.registers.recentSessions()
  }

  /** The X report of an open session, the Z report of a closed one. */
  async printCashReport(registerId: number, isDuplicate: boolean): Promise<PrintResult> {
    const printer = this.printers.defaultReceiptPrinter()
    if (!printer) return { success: false, message: 'Aucune imprimante configurée' }
    const report = this.registers.buildSessionReport(registerId)
    const ticket = buildCashReportTicket(report, printer.paperSize, this.printers.ticketHead(), isDuplicate)
    return this.printers.print(printer, ticket, 'Rapport Z imprimé', 'Rapport Z')
  }

  /** With the key under which a manager may have approved it: once, if the drawer opens. */
  async openCashDrawer(key: string): Promise<PrintResult> {
    demandRight('cash.movements', { key })
    const printer = this.printers.defaultReceiptPrinter()
    if (!printer) return { success: false, message: 'Aucune imprimante : le tiroir s’ouvre par l’imprimante de caisse' }
    const result = await this.printers.openCashDrawer(printer)
    if (result.success) dropApprovals(this.db, key)
    return result
  }
}
