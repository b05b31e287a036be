/*
 * Turns the host's answer about the medicines and the patient of the cart into notices, allergies
 * before shared molecules. Another product, customer or patient name changes the query key and so
 * asks again. Warnings cut from view are still announced.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { FlaskConical, TriangleAlert } from 'lucide-react'
import { patientOf } from '../../cart/Cart'
import { useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { useAnnounced } from '../../ui/useAnnounced'
import { CartNotice } from './CartNotice'

/** More would push the cart out of its panel; the payment asks about every allergy. */
const mostWarnings = 3

/** Allergies of the patient, and medicines that hold the same molecule, while the cart is being built. */
export function TillWarningsPanel() {
  const cart = useCart()
  const { items, prescription } = cart
  const { id: customerId } = patientOf(cart)
  const patientName = prescription?.patientName
  // A product on two lines is asked about once: lines with 5, 5 and 9 give [5, 9].
  const products = [...new Set(items.map(line => line.productId))]
  const { data } = useQuery({
    queryKey: [['patients', 'catalogue'], 'warnings', products, customerId, patientName],
    queryFn: () => host.patients.warningsFor(products, customerId, patientName),
    enabled: products.length > 0,
    placeholderData: keepPreviousData,
  })
  // keepPreviousData holds on to the last answer even when the query is disabled, so without this
  // test an emptied cart would keep its old warnings.
  const shown = products.length > 0 ? data : undefined
  const warnings = [
    ...(shown?.allergies ?? []).map(match => ({
      icon: TriangleAlert,
      tone: 'err' as const,
      title: `Allergie : ${match.allergy}`,
      text: match.customerId === customerId ? match.productName : `${match.productName} · ${match.patientName}`,
    })),
    ...(shown?.sameMolecules ?? []).map(({ molecule, productNames }) => ({
      icon: FlaskConical,
      tone: 'warn' as const,
      title: `Même molécule : ${molecule}`,
      text: productNames.join(', '),
    })),
  ]
  useAnnounced(warnings.map(({ title, text }) => `${title}, ${text}`).join('. '))
  // Allergies come first in the list, so the cut falls on molecules before them. Brevity is judged
  // before the cut: three or more warnings are brief, two are not.
  return warnings
    .slice(0, mostWarnings)
    .map(warning => <CartNotice key={warning.title + warning.text} {...warning} brief={warnings.length > 2} />)
}
