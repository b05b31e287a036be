import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { setCustomer, useCart } from './useCart'
import { useIsPaying } from './useIsPaying'

/** Asks whom the sale is for. */
export async function openCustomerPicker(): Promise<void> {
  const picked = await pickCustomer()
  if (picked === undefined) return
  const { coverage, customerId, customerName } = useCart.getState()
  const losesCover = useIsPaying.getState() && coverage !== undefined && picked?.id !== customerId
  if (!losesCover || (await confirmWithoutCover(customerName))) setCustomer(picked ?? undefined)
}

/** Whoever pays has been told the amount that it leaves. */
const confirmWithoutCover = (patient = 'le patient') =>
  showConfirmDialog({
    title: "Vendre sans l'assurance ?",
    message: `L'assurance est celle de ${patient}. Au nom d'un autre client, elle ne paie rien : sa part s'ajoute au montant à payer.`,
    confirm: "Continuer sans l'assurance",
    danger: true,
    'data-testid': 'without-cover',
  })
