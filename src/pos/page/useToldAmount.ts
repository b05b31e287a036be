import { useEffect } from 'react'
import type { Cart } from '../../cart/Cart'
import { cartJson } from '../../cart/cartJson'
import { useIsPaying } from '../../cart/page/useIsPaying'
import { formatMoney } from '../../common/format'
import { showToast } from '../../ui/showToast'

/** What the last customers were told, also while their sale is paused or the seller on another page. */
const told = new Map<string, { sold: string; due: number }>()
const mostKept = 100

/**
 * Says when the cart has become dearer by itself, since a promotion has ended or the insurance pays less. `due` is none
 * until it is known; whoever is paying is told in the payment.
 */
export function useToldAmount(cart: Cart, due: number | undefined): void {
  const isPaying = useIsPaying()
  useEffect(() => {
    if (due === undefined || isPaying) return
    const sold = cartJson(cart)
    const before = told.get(cart.key)
    told.set(cart.key, { sold, due })
    // A till stays open for weeks.
    if (told.size > mostKept) told.delete(told.keys().next().value!)
    if (before?.sold !== sold || due <= before.due) return
    const detail = `${formatMoney(due)} au lieu de ${formatMoney(before.due)} : une promotion ou la part d’assurance a changé.`
    showToast('Le montant à payer a augmenté', { detail, tone: 'warn' })
  }, [cart, due, isPaying])
}
