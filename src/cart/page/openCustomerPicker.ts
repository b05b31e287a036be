import { wordsInAnyOrder } from '../../common/foldSearchText'
import { ofName } from '../../common/format'
import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { customerNamed } from '../../customers/page/customerNamed'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { type Cart, patientOf } from '../Cart'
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
  const isPatient = !mayOnlyPay || (await askWhoseSale(cart, name, picked?.name))
  // The name that was typed has been asked about, and is wrong.
  if (isPatient && mayOnlyPay && id === undefined && prescription)
    setPrescription({ ...prescription, isForCustomer: true })
  if (isPatient) setCustomer(picked ?? undefined)
  else if (isPatient === false) {
    const known = id === undefined ? await customerNamed(name!) : undefined
    setPayer(picked ?? undefined, known ?? { id, name })
  }
}

function askWhoseSale(cart: Cart, patient: string, other = 'Client comptoir') {
  const { coverage, prescription } = cart
  const isRenamed = prescription?.isForCustomer || patientOf(cart).id === undefined
  const consequences = [
    `Pour ${patient}, ${other} ne fait que payer.`,
    coverage && `Pour ${other}, l'assurance ${ofName(patient)} ne compte plus.`,
    prescription && isRenamed && `Pour ${other}, l'ordonnance sera à son nom.`,
  ]
  return showChoiceDialog(
    'Pour qui est la vente ?',
    [
      { label: `Pour ${other}`, variant: 'secondary', answer: true },
      { label: `Pour ${patient}`, answer: false },
    ],
    consequences.filter(Boolean).join(' '),
  )
}
