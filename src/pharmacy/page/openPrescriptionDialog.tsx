import { patientOf } from '../../cart/Cart'
import { openCoverOptions } from '../../cart/page/CartCoverageDialog'
import { setCustomer, setPayer, setPrescription, useCart } from '../../cart/page/useCart'
import { isUsable } from '../../customers/PatientContract'
import { customerNamed } from '../../customers/page/customerNamed'
import { host } from '../../link/page/host'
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
  const isTheirs = draft.patientName === name || (await servesAnother(draft.patientName))
  const renewed = draft.parentId === null ? draft.renewed : cart.prescription?.renewed
  setPrescription({ ...draft, renewed, isForCustomer: isTheirs })
  return true
}

/** Whoever stands at the counter may have come for somebody with a record: insurance and allergies are theirs, then. */
async function servesAnother(name: string): Promise<boolean> {
  const { customerId, customerName, coverage } = useCart.getState()
  if (customerId === undefined) return false
  const patient = await customerNamed(name)
  if (!patient) return false
  // Insured by the number of whoever came, it stays so.
  const contracts = coverage ? await host.insurance.contractsOf(patient.id).catch(() => []) : []
  if (coverage && !contracts.some(isUsable)) return false
  setCustomer(patient)
  if (patient.id !== customerId) setPayer({ id: customerId, name: customerName! }, patient)
  // The customer has been told of an insured sale.
  if (coverage && !useCart.getState().coverage) await openCoverOptions()
  return true
}
