import { Bike, type LucideIcon, ShoppingBag, UtensilsCrossed } from 'lucide-react'
import type { ActiveDiningOrder } from '../ActiveDiningOrder'

export const orderIcon: Record<ActiveDiningOrder['orderType'], LucideIcon> = {
  dine_in: UtensilsCrossed,
  takeaway: ShoppingBag,
  delivery: Bike,
}
