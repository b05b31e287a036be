/*
 * Turns the cart into one notice about its prescription: nothing when no listed medicine is in it,
 * a warning while one has to be entered, otherwise who wrote it and for whom. The schedules are
 * worked out from the cart's lines and the catalogue, and both notices hand them to the dialog
 * they open.
 */
import { FileCheck, FileWarning } from 'lucide-react'
import { quantitiesByProduct } from '../../cart/Cart'
import { useCart } from '../../cart/page/useCart'
import { useProducts } from '../../catalog/page/useCatalogue'
import { plural } from '../../common/format'
import { needsPrescription, type Schedules } from '../Schedules'
import { CartNotice } from './CartNotice'
import { openPrescriptionDialog } from './openPrescriptionDialog'

/** Whether the listed medicines of the cart have their prescription, and the way to enter it. */
export function CartPrescriptionPanel() {
  const { items, prescription } = useCart()
  const schedules = useCartSchedules()
  if (schedules.size === 0) return null
  const enter = (label: string) => ({ label, run: () => openPrescriptionDialog(schedules) })
  // The quantities go into the check too, so having a prescription doesn't by itself end the
  // warning.
  if (!prescription || needsPrescription(schedules, quantitiesByProduct({ items }), prescription)) {
    return (
      <CartNotice
        icon={FileWarning}
        tone="warn"
        title="Ordonnance à saisir"
        text={`${schedules.size} article${plural(schedules.size)} sur liste`}
        action={enter('Saisir')}
        data-testid="cart-prescription"
      />
    )
  }
  const { exempted, prescriberName, patientName } = prescription
  return (
    <CartNotice
      icon={FileCheck}
      tone={exempted ? 'warn' : 'ok'}
      title={exempted ? 'Sans ordonnance, autorisé' : `Ordonnance de ${prescriberName}`}
      text={`Patient : ${patientName}`}
      action={enter('Modifier')}
      data-testid="cart-prescription"
    />
  )
}

function useCartSchedules(): Schedules {
  const items = useCart(cart => cart.items)
  // Several lines may hold one product, so the Set asks for it once. The size of the map therefore
  // counts products, not lines or units.
  const listed = useProducts([...new Set(items.map(line => line.productId))]).flatMap(({ product, pharmacy }) => {
    // A product without medicine data counts as "none" and is left out like an unlisted one.
    const list = pharmacy.medicine?.prescriptionList ?? 'none'
    return list === 'none' ? [] : [[product.id, list] as const]
  })
  return new Map(listed)
}
