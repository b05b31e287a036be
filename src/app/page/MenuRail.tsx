/*
 * Draws the folded menu as a narrow column of icon buttons: the sale button on top, the sections
 * scrolling in the middle, unfolding and sign-out at the bottom. The location comes in as a prop
 * and goes on to each RailButton, which works out for itself whether it is active. SideMenu is the
 * unfolded counterpart, and Surroundings mounts one or the other by what useMenuCollapsed tells.
 * On touch devices the buttons grow and gain captions.
 */
import clsx from 'clsx'
import { type LucideIcon, PanelLeftOpen, ShoppingBag } from 'lucide-react'
import { memo } from 'react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { useAuth, usePermissionSet } from '../../auth/page/useAuth'
import { isRouteActive } from '../../common/isRouteActive'
import { useIsTouch } from '../../settings/page/appearance'
import { BrandMark } from '../../ui/BrandMark'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvDomain, type OvHue } from '../../ui/tokens'
import { confirmSignOut } from './confirmSignOut'
import { collapseMenu, useMenuSections } from './menuModel'
import { openFromMenu } from './openFromMenu'
import { useLowStockCount } from './useLowStockCount'
import { useMenuPages } from './useMenuPages'

/**
 * Thanks to memo, a render of the parent with the same location stops here; permissions, stock
 * counts and the user's name still get through by their own hooks.
 */
export const MenuRail = memo(function MenuRail({ location }: { location: string }) {
  // Only the sale button is checked against these here; the sections are taken as useMenuSections
  // returns them. That hook and useMenuPages are called within the JSX and must stay outside
  // conditions.
  const permissions = usePermissionSet()
  // Gives the low-stock count for a path, and is asked once for each entry.
  const lowStockCount = useLowStockCount()
  // Used for the avatar and for the label of the sign-out button, which is displayed on touch
  // devices only.
  const userName = useAuth(auth => auth.user?.name ?? '')
  return (
    <nav aria-label="Menu" className="relative my-3 ml-3 w-16.5 shrink-0 touch:w-26">
      <OvGlassCard onDecor radius={24} spacing={0} className="flex h-full flex-col items-center">
        <div className="h-3 shrink-0 touch:h-3.5" />
        <BrandMark size={useIsTouch() ? 42 : 36} />
        <div className="h-2 shrink-0 touch:h-2.5" />
        {isRouteVisible('/pos', permissions) && (
          <RailButton
            path="/pos"
            label="Nouvelle vente"
            caption="Vendre"
            icon={ShoppingBag}
            hue="officine"
            location={location}
            primary
          />
        )}
        <div
          {...useMenuPages(location)}
          className="flex min-h-0 w-full flex-1 flex-col items-center overflow-y-auto [scrollbar-width:none]"
        >
          {useMenuSections().map(({ title, entries }, index) => (
            <section key={title ?? ''} aria-label={title} className="flex flex-col items-center">
              {index > 0 && <div className="my-1 h-px w-6.5 bg-divider" />}
              {entries.map(({ path, label, shortLabel = label, icon, domain }) => (
                <RailButton
                  key={path}
                  path={path}
                  label={label}
                  caption={shortLabel}
                  icon={icon}
                  hue={OvDomain[domain]}
                  count={lowStockCount(path)}
                  location={location}
                />
              ))}
            </section>
          ))}
        </div>
        <OvIconButton
          icon={PanelLeftOpen}
          label="Déplier le menu"
          data-folds-menu
          className="mt-1.5 mb-3 touch:mb-0"
          action={() => collapseMenu(location, false)}
        />
        <button
          type="button"
          aria-label={`${userName} : se déconnecter`}
          data-tooltip={`${userName} : se déconnecter`}
          onClick={confirmSignOut}
          className="mt-1.5 mb-3.5 hidden rounded-[14px] touch:block"
        >
          <OvAvatar name={userName} size={44} />
        </button>
      </OvGlassCard>
    </nav>
  )
})

/**
 * The label is the full name, for the tooltip and screen readers. The caption is the short text
 * under the icon and falls back to the label where an entry has no shortLabel.
 */
interface RailButtonProps {
  path: string
  label: string
  caption: string
  icon: LucideIcon
  hue: OvHue
  location: string
  /**
   * Keeps the icon solid even when the button isn't the active one.
   */
  primary?: boolean
  count?: number
}

/**
 * Without a count, as for the sale button, 0 applies and no badge is drawn.
 */
function RailButton({ path, label, caption, icon, hue, location, primary, count = 0 }: RailButtonProps) {
  // Works on the location handed down, so a button turns active when MenuRail gets a new one, not
  // at the press itself.
  const active = isRouteActive(location, path)
  // An aria-label replaces the button's content for screen readers, so the count has to be part of
  // it: with 3, the label is followed by ", 3 en stock bas". The badge therefore carries no label
  // of its own.
  return (
    <button
      type="button"
      aria-label={count > 0 ? `${label}, ${count} en stock bas` : label}
      aria-current={active ? 'page' : undefined}
      data-tooltip={label}
      onClick={() => openFromMenu(path)}
      className="relative mb-0.5 flex h-9.5 w-11.5 shrink-0 flex-col items-center justify-center gap-1.25 rounded-xl hover:bg-wash touch:h-16.5 touch:w-22 touch:rounded-2xl"
    >
      <OvIconBadge icon={icon} hue={hue} solid={active || primary} className="text-[32px] touch:text-[38px]" />
      <span
        className={clsx(
          'hidden w-full truncate text-center body-11.5 font-semibold touch:block',
          active ? 'text-strong' : 'text-secondary',
        )}
      >
        {caption}
      </span>
      {count > 0 && (
        <span className="absolute -top-1 -right-0.5 flex touch:top-0.5 touch:right-2">
          <OvCountBadge count={count} tone="warn" compact />
        </span>
      )}
    </button>
  )
}
