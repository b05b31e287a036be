/*
 * Turns a table of paths and labels into the items of the dock, each with the icon of its menu
 * entry. This happens once, when the module loads.
 */
import { type LucideIcon, ShoppingBag } from 'lucide-react'
import { menuEntryForLocation } from './menuModel'

/**
 * The path comes from the table's key. Object.entries keeps the written order, as no key looks
 * like an integer. A path without a menu entry gets the bag as its icon.
 */
export interface DockItem {
  path: string
  label: string
  icon: LucideIcon
}

/** The destinations in the order of the dock, which has no sections and names two of them more shortly. */
export const dockItems: DockItem[] = Object.entries({
  '/dashboard': 'Dashboard',
  '/pos': 'Nouvelle vente',
  '/products': 'Produits',
  '/categories': 'Catégories',
  '/inventory': 'Inventaires',
  '/purchases': 'Achats',
  '/customers': 'Clients',
  '/prescriptions': 'Ordonnances',
  '/narcotics': 'Stupéfiants',
  '/missing': 'Manquants',
  '/duty': 'Gardes',
  '/insurance': 'Assurances',
  '/credits': 'Crédits',
  '/promotions': 'Promotions',
  '/sales': 'Historique ventes',
  '/quotes': 'Devis',
  '/tables': 'Salle',
  '/repairs': 'Réparations',
  '/returns': 'Retours',
  '/cash-register': 'Caisse',
  '/reports': 'Rapports',
  '/settings': 'Paramètres',
}).map(([path, label]) => ({ path, label, icon: menuEntryForLocation(path)?.icon ?? ShoppingBag }))
