/*
 * Draws the unfolded menu at the left of the pages: brand and fold button, MenuList in the middle,
 * user with sync state and sign-out below. It is the wide counterpart of MenuRail and gets the
 * same location, which it passes to MenuList to mark the active row.
 */
import { LogOut, PanelLeftClose } from 'lucide-react'
import { memo } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { SyncStatusChip } from '../../sync/page/SyncStatusChip'
import { BrandMark } from '../../ui/BrandMark'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvIconButton } from '../../ui/OvIconButton'
import { confirmSignOut } from './confirmSignOut'
import { MenuList } from './MenuList'
import { collapseMenu } from './menuModel'

/**
 * With memo, a render of the parent with an unchanged location doesn't redraw the menu. The fold
 * button hands over the location together with true, where MenuRail hands over false, because the
 * folded state is also read by location.
 */
export const SideMenu = memo(function SideMenu({ location }: { location: string }) {
  // Empty when nobody is signed in, so that avatar and label still get a string.
  const userName = useAuth(auth => auth.user?.name ?? '')
  return (
    <nav aria-label="Menu" className="relative my-3 ml-3 w-63 shrink-0">
      <OvGlassCard onDecor radius={24} spacing={10} className="flex h-full flex-col">
        <div className="flex items-center gap-2.5 pt-1 pb-3 pl-1.5">
          <BrandMark size={34} />
          <span className="flex-1 display-17">
            Kor<span className="text-brand-ink">valo</span>
          </span>
          <OvIconButton
            icon={PanelLeftClose}
            label="Replier le menu"
            data-folds-menu
            compact
            action={() => collapseMenu(location, true)}
          />
        </div>
        <MenuList location={location} titleClassName="pt-2.75 pb-1.25" rowClassName="h-8.75 touch:h-11" />
        <div className="mt-1.5 flex items-center gap-2.5 border-t border-divider px-1 pt-2.5 pb-0.5">
          <OvAvatar name={userName} size={34} />
          <div className="min-w-0 flex-1">
            <div className="line-clamp-2 body-13 leading-4.5 font-semibold wrap-anywhere">{userName}</div>
            <SyncStatusChip />
          </div>
          <OvIconButton icon={LogOut} label="Se déconnecter" compact action={confirmSignOut} />
        </div>
      </OvGlassCard>
    </nav>
  )
})
