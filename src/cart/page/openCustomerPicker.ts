import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { patientOf } from '../Cart'
import { setCustomer, setPayer, useCart } from './useCart'
import { useIsPaying } from './useIsPaying'

/** Asks for the customer. From the payment on, that may be the right one at last, or somebody who only pays. */
export async function openCustomerPicker(): Promise<void> {
  const picked = await pickCustomer()
  if (picked === undefined) return
  const cart = useCart.getState()
  const { id, name } = patientOf(cart)
  const mayOnlyPay = id !== undefined && picked?.id !== id && (useIsPaying.getState() || cart.customerId !== id)
  const isPatient = !mayOnlyPay || (await askWhoseSale(name, picked?.name, cart.coverage !== undefined))
  if (isPatient !== undefined) (isPatient ? setCustomer : setPayer)(picked ?? undefined)
}

const askWhoseSale = (patient = 'le patient', other = 'Client comptoir', isInsured: boolean) =>
  showChoiceDialog(
    'Pour qui est la vente ?',
    [
      { label: `Pour ${other}`, variant: 'secondary', answer: true },
      { label: `Pour ${patient}`, answer: false },
    ],
    `Pour ${patient}, ${other} ne fait que payer.${isInsured ? ` Pour ${other}, l'assurance de ${patient} ne compte plus.` : ''}`,
  )
