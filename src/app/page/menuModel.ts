import {
  BarChart3,
  ClipboardList,
  Coins,
  FileSignature,
  FileText,
  FolderTree,
  LayoutDashboard,
  LayoutGrid,
  type LucideIcon,
  Moon,
  Package,
  Receipt,
  RotateCcw,
  SearchX,
  Settings,
  ShieldAlert,
  ShieldCheck,
  Tag,
  Truck,
  Users,
  Wallet,
  Wrench,
} from 'lucide-react'
import { flushSync } from 'react-dom'
import { create } from 'zustand'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { isRouteActive } from '../../common/isRouteActive'
import { useRestaurantMode } from '../../restaurant/page/useRestaurantSettings'
import { hasPage } from '../../ui/navigation'
import { OvDomain, type OvHue } from '../../ui/tokens'

export interface MenuEntry {
  path: string
  label: string
  /** Stands under the icon where there is little room. */
  shortLabel?: string
  icon: LucideIcon
  domain: OvDomain
}

interface MenuSection {
  title?: string
  entries: MenuEntry[]
}

/** The destinations of the application. One is offered as soon as its path has a line in `routes`. */
const menuSections: MenuSection[] = [
  {
    entries: [
      {
        path: '/dashboard',
        label: 'Tableau de bord',
        shortLabel: 'Accueil',
        icon: LayoutDashboard,
        domain: 'pilotage',
      },
    ],
  },
  {
    title: 'Ventes',
    entries: [
      { path: '/sales', label: 'Historique des ventes', shortLabel: 'Ventes', icon: Receipt, domain: 'vente' },
      { path: '/tables', label: 'Salle', icon: LayoutGrid, domain: 'restaurant' },
      { path: '/quotes', label: 'Devis', icon: FileSignature, domain: 'vente' },
      { path: '/returns', label: 'Retours', icon: RotateCcw, domain: 'vente' },
      { path: '/repairs', label: 'Réparations', icon: Wrench, domain: 'achats' },
      { path: '/cash-register', label: 'Caisse', icon: Wallet, domain: 'argent' },
    ],
  },
  {
    title: 'Pharmacie',
    entries: [
      { path: '/prescriptions', label: 'Ordonnances', icon: FileText, domain: 'sante' },
      { path: '/narcotics', label: 'Stupéfiants', icon: ShieldAlert, domain: 'sante' },
      { path: '/missing', label: 'Manquants', icon: SearchX, domain: 'sante' },
      { path: '/duty', label: 'Gardes', icon: Moon, domain: 'sante' },
      { path: '/insurance', label: 'Assurances', icon: ShieldCheck, domain: 'assurances' },
    ],
  },
  {
    title: 'Catalogue',
    entries: [
      { path: '/products', label: 'Produits', icon: Package, domain: 'catalogue' },
      { path: '/categories', label: 'Catégories', icon: FolderTree, domain: 'catalogue' },
      { path: '/promotions', label: 'Promotions', icon: Tag, domain: 'catalogue' },
      { path: '/inventory', label: 'Inventaires', icon: ClipboardList, domain: 'catalogue' },
      { path: '/purchases', label: 'Achats', icon: Truck, domain: 'achats' },
    ],
  },
  {
    title: 'Gestion',
    entries: [
      { path: '/customers', label: 'Clients', icon: Users, domain: 'clients' },
      { path: '/credits', label: 'Crédits', icon: Coins, domain: 'clients' },
      { path: '/reports', label: 'Rapports', icon: BarChart3, domain: 'pilotage' },
      { path: '/settings', label: 'Paramètres', shortLabel: 'Réglages', icon: Settings, domain: 'systeme' },
    ],
  },
]

const menuEntries = menuSections.flatMap(section => section.entries)

/** The destination that the page at this location belongs to. No path of the menu lies below another. */
export const menuEntryForLocation = (location: string): MenuEntry | undefined =>
  menuEntries.find(entry => isRouteActive(location, entry.path))

export function hueForRoute(path: string): OvHue {
  const entry = menuEntryForLocation(path)
  return entry ? OvDomain[entry.domain] : 'officine'
}

/** What the signed-in user is offered: a room full of tables only where there is a restaurant. */
export function useIsOffered(): (path: string) => boolean {
  const permissions = usePermissionSet()
  const isRestaurant = useRestaurantMode()
  return path => isRouteVisible(path, permissions) && (path !== '/tables' || isRestaurant)
}

/** A section with nothing to offer is left out. */
export function useMenuSections(): MenuSection[] {
  const isOffered = useIsOffered()
  return menuSections
    .map(section => ({ ...section, entries: section.entries.filter(({ path }) => isOffered(path)) }))
    .filter(section => section.entries.length > 0)
}

/** The selling screen has a choice of its own: there the articles need the room. */
const useCollapsed = create<{ till?: boolean; others?: boolean }>(() => ({}))
const placeOf = (location: string) => (isRouteActive(location, '/pos') ? 'till' : 'others')

/** Absent until the user has folded or unfolded the menu: its form then follows the window. */
export const useMenuCollapsed = (location: string) => useCollapsed(collapsed => collapsed[placeOf(location)])

/** Another button takes the place of the one that was pressed, and so its focus. */
export function collapseMenu(location: string, collapsed: boolean): void {
  flushSync(() => useCollapsed.setState({ [placeOf(location)]: collapsed }))
  document.querySelector<HTMLElement>('[data-folds-menu]')?.focus()
}

/** The page of this path or, where the application has none, the dashboard. */
export const pageOrHome = (path: string) => (hasPage(path) ? path : '/dashboard')
