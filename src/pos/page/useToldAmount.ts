import { useEffect } from 'react'
import { shallow } from 'zustand/shallow'
import type { Cart } from '../../cart/Cart'
import { useIsPaying } from '../../cart/page/useIsPaying'
import { formatMoney } from '../../common/format'
import { showToast } from '../../ui/showToast'

/** What the customer was told, also while the seller is on another page. */
let told: { cart: Cart; due: number } | undefined

/**
 * Says when the cart has become dearer by itself, since a promotion has ended or the insurance pays less. `due` is none
 * until it is known; whoever is paying is told in the payment.
 */
export function useToldAmount(cart: Cart, due: number | undefined): void {
  const isPaying = useIsPaying()
  useEffect(() => {
    if (due === undefined || isPaying) return
    const before = told
    told = { cart, due }
    const isSameSale = before && shallow({ ...before.cart, promotions: cart.promotions }, cart)
    if (!isSameSale || due <= before.due) return
    const detail = `${formatMoney(due)} au lieu de ${formatMoney(before.due)} : une promotion ou la part d’assurance a changé.`
    showToast('Le montant à payer a augmenté', { detail, tone: 'warn' })
  }, [cart, due, isPaying])
}
