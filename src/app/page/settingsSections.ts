/*
 * Describes the sections of the settings as data: their texts, icon and hue, the right they take,
 * and the component that is their content. Rights are set per section because the address
 * `/settings` takes none: someone without any right still has "Apparence" and "À propos". The
 * bodies are imported directly, unlike the screens in `routes`, so they are loaded together with
 * this list.
 */
import { Coins, Database, Info, type LucideIcon, Palette, Printer, Store, Users, UtensilsCrossed } from 'lucide-react'
import type { ComponentType } from 'react'
import type { AppPermission } from '../../common/AppPermission'
import { PrintingSection } from '../../printing/page/PrintingSection'
import { RestaurantSettingsSection } from '../../restaurant/page/RestaurantSettingsSection'
import { AppearanceSection } from '../../settings/page/AppearanceSection'
import { SalesSettingsSection } from '../../settings/page/SalesSettingsSection'
import { TeamSection } from '../../settings/page/TeamSection'
import { UpdateCard } from '../../sync/page/UpdateCard'
import type { OvHue } from '../../ui/tokens'
import { MonnaieSettingsSection } from '../../vouchers/page/MonnaieSettingsSection'
import { DataSection } from './DataSection'

/**
 * `permission` and `isHidden` only describe a section; whoever lists them has to apply both.
 * "Restaurant" has no `permission`, so `isHidden` alone keeps it out.
 */
export interface SettingsSection {
  title: string
  subtitle: string
  icon: LucideIcon
  /**
   * Not a key: "Impression", "Apparence" and "À propos" are all `slate`.
   */
  hue: OvHue
  /** The right without which the section isn't listed. */
  permission?: AppPermission
  /** Listed for nobody: its subject is set up with the shop. */
  isHidden?: boolean
  /**
   * The component itself, not an element, so nothing is rendered by building the list. It is given
   * no props here and must get its data by itself.
   */
  Body: ComponentType
}

/** The sections of the settings, in their order. A new one is a line here. */
export const settingsSections: SettingsSection[] = [
  {
    title: 'Point de vente',
    subtitle: 'Tickets, impression après vente et alertes de stock',
    icon: Store,
    hue: 'officine',
    permission: 'settings.manage',
    Body: SalesSettingsSection,
  },
  {
    title: 'Restaurant',
    subtitle: 'Plan de salle, commandes par table et bons de cuisine',
    icon: UtensilsCrossed,
    hue: 'teal',
    isHidden: true,
    Body: RestaurantSettingsSection,
  },
  {
    title: 'Olvex Monnaie',
    subtitle: "Rendre la monnaie par QR, l'accepter en paiement",
    icon: Coins,
    hue: 'orange',
    permission: 'settings.manage',
    Body: MonnaieSettingsSection,
  },
  {
    title: 'Impression',
    subtitle: 'Imprimantes et présentation des tickets',
    icon: Printer,
    hue: 'slate',
    permission: 'settings.manage',
    Body: PrintingSection,
  },
  {
    title: 'Apparence',
    subtitle: 'Thème, menu, taille des commandes et effets',
    icon: Palette,
    hue: 'slate',
    Body: AppearanceSection,
  },
  {
    title: 'Données',
    subtitle: 'Synchronisation avec le serveur et sauvegardes',
    icon: Database,
    hue: 'sky',
    permission: 'settings.manage',
    Body: DataSection,
  },
  {
    title: 'Utilisateurs',
    subtitle: 'Comptes, rôles et codes PIN',
    icon: Users,
    hue: 'rose',
    permission: 'users.manage',
    Body: TeamSection,
  },
  {
    title: 'À propos',
    subtitle: 'Version installée et mises à jour',
    icon: Info,
    hue: 'slate',
    Body: UpdateCard,
  },
]
