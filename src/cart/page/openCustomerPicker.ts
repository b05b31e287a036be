import { wordsInAnyOrder } from '../../common/foldSearchText'
import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { patientOf } from '../Cart'
import { setCustomer, setPayer, setPrescription, useCart } from './useCart'
import { useIsPaying } from './useIsPaying'

/** Asks for the customer. From the payment on, that may be the right one at last, or somebody who only pays. */
export async function openCustomerPicker(): Promise<void> {
  const picked = await pickCustomer()
  if (picked === undefined) return
  const cart = useCart.getState()
  const { prescription } = cart
  // Who has no record here may be named by a prescription.
  const { id, name = prescription?.patientName } = patientOf(cart)
  const isSame =
    id === picked?.id || (id === undefined && wordsInAnyOrder(name ?? '') === wordsInAnyOrder(picked!.name))
  const mayOnlyPay = name && !isSame && (useIsPaying.getState() || cart.customerId !== id)
  const isPatient = !mayOnlyPay || (await askWhoseSale(name, picked?.name, cart.coverage !== undefined))
  // The name that was typed has been asked about, and is wrong.
  if (isPatient && mayOnlyPay && id === undefined && prescription)
    setPrescription({ ...prescription, isForCustomer: true })
  if (isPatient) setCustomer(picked ?? undefined)
  else if (isPatient === false) setPayer(picked ?? undefined, { id, name })
}

const askWhoseSale = (patient: string, other = 'Client comptoir', isInsured: boolean) =>
  showChoiceDialog(
    'Pour qui est la vente ?',
    [
      { label: `Pour ${other}`, variant: 'secondary', answer: true },
      { label: `Pour ${patient}`, answer: false },
    ],
    `Pour ${patient}, ${other} ne fait que payer.${isInsured ? ` Pour ${other}, l'assurance de ${patient} ne compte plus.` : ''}`,
  )
