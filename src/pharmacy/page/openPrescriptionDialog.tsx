import { setPrescription, useCart } from '../../cart/page/useCart'
import { showDialog } from '../../ui/showDialog'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import type { Schedules } from '../Schedules'
import { PrescriptionDialog } from './PrescriptionDialog'

/** Asks on which prescription the listed medicines of the cart are served. False when the cart keeps what it had. */
export async function openPrescriptionDialog(schedules: Schedules): Promise<boolean> {
  const cart = useCart.getState()
  const draft = await showDialog<PrescriptionDraft>(close => (
    <PrescriptionDialog cart={cart} schedules={schedules} close={close} />
  ))
  if (!draft) return false
  setPrescription({ ...draft, isForCustomer: draft.patientName === cart.customerName })
  return true
}
