import { patientOf } from '../../cart/Cart'
import { setPrescription, useCart } from '../../cart/page/useCart'
import { showDialog } from '../../ui/showDialog'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import type { Schedules } from '../Schedules'
import { PrescriptionDialog } from './PrescriptionDialog'

/**
 * Asks on which prescription the listed medicines of the cart are served: another one, if that to be renewed can't be
 * any more. False when the cart keeps what it had.
 */
export async function openPrescriptionDialog(schedules: Schedules, isRenewalSpent = false): Promise<boolean> {
  const cart = useCart.getState()
  const { name } = patientOf(cart)
  const opened = isRenewalSpent
    ? { ...cart, prescription: undefined, customerName: cart.prescription?.patientName }
    : { ...cart, customerName: name }
  const draft = await showDialog<PrescriptionDraft>(close => (
    <PrescriptionDialog cart={opened} schedules={schedules} isRenewalSpent={isRenewalSpent} close={close} />
  ))
  if (!draft) return false
  setPrescription({ ...draft, isForCustomer: draft.patientName === name })
  return true
}
