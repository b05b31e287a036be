/*
 * Picks an order's icon by its type; what is neither takeaway nor delivery gets the cutlery.
 */
import { Bike, type LucideIcon, ShoppingBag, UtensilsCrossed } from 'lucide-react'
import type { ActiveDiningOrder } from '../ActiveDiningOrder'

export function orderIcon({ orderType }: Pick<ActiveDiningOrder, 'orderType'>): LucideIcon {
  if (orderType === 'takeaway') return ShoppingBag
  return orderType === 'delivery' ? Bike : UtensilsCrossed
}
