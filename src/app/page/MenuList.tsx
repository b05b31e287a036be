/*
 * Builds the part of the menu that MenuDrawer and SideMenu share. The location decides which row
 * is active, the permissions whether the sale button shows, and the two class names let each
 * parent set its own heights and spacing.
 */
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { isRouteActive } from '../../common/isRouteActive'
import { MenuItemRow } from './MenuItemRow'
import { useMenuSections } from './menuModel'
import { NewSaleButton } from './NewSaleButton'
import { useLowStockCount } from './useLowStockCount'
import { useMenuPages } from './useMenuPages'

/**
 * Both class names are added to the fixed ones and don't replace them.
 */
type Props = { location: string; titleClassName: string; rowClassName: string }

/** "Nouvelle vente" and, scrolling below it, the sections with their entries. */
export function MenuList({ location, titleClassName, rowClassName }: Props) {
  // The hooks called inside the JSX below run on each render. They must stay outside conditions
  // such as the one before NewSaleButton, or React would lose their order.
  const permissions = usePermissionSet()
  // A function from path to count, so that one hook call serves every row.
  const lowStockCount = useLowStockCount()
  return (
    <>
      {isRouteVisible('/pos', permissions) && <NewSaleButton active={isRouteActive(location, '/pos')} />}
      <div {...useMenuPages(location)} className="mt-1 flex min-h-0 flex-1 flex-col overflow-y-auto">
        {useMenuSections().map(({ title, entries }) => (
          <section key={title ?? ''} aria-label={title} className="flex shrink-0 flex-col">
            {title && <h2 className={`px-2.5 overline-label uppercase ${titleClassName}`}>{title}</h2>}
            {entries.map(entry => (
              <MenuItemRow
                key={entry.path}
                entry={entry}
                active={isRouteActive(location, entry.path)}
                count={lowStockCount(entry.path)}
                className={rowClassName}
              />
            ))}
          </section>
        ))}
      </div>
    </>
  )
}
