/*
 * Answers the dashboard request: it settles who is asking and what they may see, has the figures
 * read in the background, then keeps only the alerts that suit the user's permissions and own till
 * session.
 */
import type { Background } from '../../app/host/Background'
import { currentUserId, permissionSetOf } from '../../auth/host/demandRight'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { isAlertVisible } from '../DashboardAlert'
import type { Dashboard } from '../DashboardStats'

export class DashboardCalls {
  private readonly registers: CashRegisterRepository

  constructor(
    db: AppDatabase,
    private readonly background: Background,
  ) {
    this.registers = new CashRegisterRepository(db)
  }

  async load(): Promise<Dashboard> {
    const user = currentUserId()
    const permissions = permissionSetOf(user)
    const session = this.registers.findOpenRegister(user)
    // A session opened at 23:00 counts as old from midnight on; without an open session there is
    // no old one.
    const hasOldSession = session !== undefined && session.openedAt < startOfDay(new Date())
    // Undefined means no filter by seller, so everybody's sales are counted.
    const userId = permissions.allows('sales.view_all') ? undefined : user
    const stats = await this.background.run.loadDashboard({ userId, seesProfit: permissions.allows('reports.view') })
    return {
      ...stats,
      alerts: stats.alerts.filter(alert => isAlertVisible(alert, permissions, hasOldSession)),
      openSession: session && { openedAt: session.openedAt, openingAmount: session.openingAmount },
    }
  }
}
