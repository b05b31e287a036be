import type { DutyPeriod } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { DutyPeriodDialog } from './DutyPeriodDialog'

/** Plans a new period, or changes the one given. */
export async function planDutyPeriod(period?: DutyPeriod): Promise<void> {
  const users = await host.duty.possibleResponsibles()
  showDialog(close => <DutyPeriodDialog period={period} users={users} close={close} />)
}
