/*
 * Draws the menu as a modal panel that slides in from the left edge. Brand and sync state stand at
 * the top, MenuList takes the height that is left, and user and sign-out stay at the bottom. It
 * holds no open state of its own: the parent mounts it, and gets onClose when it should go.
 */
import { LogOut } from 'lucide-react'
import { useId } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { SyncStatusChip } from '../../sync/page/SyncStatusChip'
import { BrandMark } from '../../ui/BrandMark'
import { Modal } from '../../ui/Modal'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvIconButton } from '../../ui/OvIconButton'
import { confirmSignOut } from './confirmSignOut'
import { MenuList } from './MenuList'

/** The menu over a narrow window; open as long as it is mounted. */
export function MenuDrawer({ location, onClose }: { location: string; onClose: () => void }) {
  // With no user signed in the name is empty, so the drawer can still render if the user goes
  // while it is mounted.
  const userName = useAuth(auth => auth.user?.name ?? '')
  // Ties the heading to the modal, which gets the same id as its title.
  const titleId = useId()
  return (
    <Modal
      titleId={titleId}
      onClose={onClose}
      place="flex"
      className="flex w-76 max-w-[85%] flex-col bg-surface pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)] transition-[translate] duration-200 starting:-translate-x-full"
    >
      <div className="flex items-center gap-3 px-4 pt-4 pb-3">
        <BrandMark size={40} />
        <div className="min-w-0">
          <h2 id={titleId} className="display-18">
            Korvalo
          </h2>
          <SyncStatusChip />
        </div>
      </div>
      <nav aria-label="Menu" className="flex min-h-0 flex-1 flex-col px-2.5 pb-2.5">
        <MenuList location={location} titleClassName="pt-3 pb-1.5" rowClassName="h-12" />
      </nav>
      <div className="flex items-center gap-2.5 border-t border-card py-2.5 pr-2 pl-4">
        <OvAvatar name={userName} size={34} />
        <span className="min-w-0 flex-1 truncate body-14 font-semibold">{userName}</span>
        <OvIconButton icon={LogOut} label="Se déconnecter" action={confirmSignOut} />
      </div>
    </Modal>
  )
}
