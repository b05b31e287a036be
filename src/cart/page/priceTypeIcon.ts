import { Boxes, type LucideIcon, Package, ShoppingBag, Tag, Warehouse } from 'lucide-react'
import { slugify } from '../../catalog/slugify'

const icons: Record<string, LucideIcon> = {
  detail: ShoppingBag,
  'demi-gros': Boxes,
  gros: Warehouse,
  carton: Package,
}

/** By its name, so that a line of the cart shows the icon of the choice that it came from. */
export const priceTypeIcon = (name: string) => icons[slugify(name)] ?? Tag
