import type { SaleStep } from '../../checkout/SaleStep'
import type { CashRegisterRepository } from './CashRegisterRepository'

/** A sale lands in no session that has been closed meanwhile. Without a session, selling goes on. */
export const refuseClosedSession = (registers: CashRegisterRepository): SaleStep => ({
  question({ tender, userId }) {
    if (tender?.sessionId !== undefined) registers.demandOpenRegister(tender.sessionId, userId)
    return undefined
  },
})

/** After all other steps: the totals count what they have written, such as change given as vouchers. */
export const updateSessionTotals = (registers: CashRegisterRepository): SaleStep => ({
  record(_, { cashRegisterId }) {
    if (cashRegisterId !== null) registers.updateRunningTotals(cashRegisterId)
    return undefined
  },
})
