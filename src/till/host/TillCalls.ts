/*
 * Opens, counts, closes and reports on cash drawers, with the right or ownership check that comes
 * before a change. The class keeps nothing between calls: sessions are read and written through
 * the register repository, paper and drawer go through the printer service, and the user is taken
 * from the sign-in at the time of the call. A closing builds its report afresh, compares it with
 * what the user saw while counting, and hands that same report on to be closed. Broken rules are
 * thrown as Refused, while a missing printer comes back as a result with success false.
 */
import { dropApprovals } from '../../auth/host/approvals'
import { currentUser, currentUserId, demandRight } from '../../auth/host/demandRight'
import { amountTolerance } from '../../common/amounts'
import { formatMoney, ofName } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { CashMovement, CashRegister } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { refuseNegative } from '../../link/refuseNegative'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { PrintResult } from '../../printing/PrinterLink'
import { buildCashReportTicket } from '../buildCashReportTicket'
import type { CashSessionReport } from '../CashSessionReport'
import { countedBy } from '../countedBy'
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
    // The userId stands after the spread, so the signed-in user is recorded even if the object
    // passed in carries another one.
    this.registers.addMovement(registerId, { ...movement, userId })
  }

  /** `expected` stood beside the count. */
  closeRegister(registerId: number, counted: number, expected: number, notes: string | null): CashSessionReport {
    // This list decides which rule holds. A session in it takes the right 'cash.movements'; an
    // open one of somebody else that isn't in it is refused; whatever remains must pass
    // demandOpenRegister.
    const wasLeftOpen = this.abandonedSessions().some(({ register }) => register.id === registerId)
    const report = this.registers.buildSessionReport(registerId)
    const { status, userId } = report.register
    if (wasLeftOpen) demandRight('cash.movements')
    else if (status === 'open' && userId !== currentUserId())
      throw new Refused(`La caisse ${ofName(report.userName)} est de nouveau utilisée : elle reste ouverte.`)
    else this.registers.demandOpenRegister(registerId, currentUserId())
    refuseIfMoved(report, expected)
    // For the user's own drawer this is false, which the filter below drops together with null or
    // empty notes. When nothing remains, the empty text is stored as null.
    const colleague = wasLeftOpen && countedBy(currentUser().name)
    return this.registers.closeRegister(report, counted, [colleague, notes].filter(Boolean).join('\n') || null)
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
    // Looked up first, as the paper size of this printer shapes the ticket.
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
    // After a failed opening the approval stays, so another try with the same key can still use
    // it.
    if (result.success) dropApprovals(this.db, key)
    return result
  }
}

/** What has come into the drawer since it was counted would be signed as missing. */
function refuseIfMoved({ expectedCash }: CashSessionReport, expected: number): void {
  // Above zero when money came in after the count, below when some went out. Counted against
  // 50000, a report that now expects 52000 gives 2000 "encaissés", and one that expects 49000
  // gives 1000 "sortis". A difference of exactly amountTolerance still passes.
  const moved = expectedCash - expected
  if (Math.abs(moved) <= amountTolerance) return
  const change = `${formatMoney(Math.abs(moved))} ${moved > 0 ? 'encaissés' : 'sortis'}`
  throw new Refused(`${change} depuis votre comptage : recomptez le tiroir.`)
}
