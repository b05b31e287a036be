import { Dialog } from '@base-ui/react'
import { LogOut } from 'lucide-react'
import { useAuth } from '../../auth/page/useAuth'
import { SyncStatusChip } from '../../sync/page/SyncStatusChip'
import { BrandMark } from '../../ui/BrandMark'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvIconButton } from '../../ui/OvIconButton'
import { useModal } from '../../ui/useModal'
import { confirmSignOut } from './confirmSignOut'
import { MenuList } from './MenuList'

/** The menu over a narrow window; open as long as it is mounted. */
export function MenuDrawer({ location, onClose }: { location: string; onClose: () => void }) {
  const userName = useAuth(auth => auth.user?.name ?? '')
  const onOpenChange = useModal(onClose)
  return (
    <Dialog.Root open onOpenChange={onOpenChange}>
      <Dialog.Portal>
        <Dialog.Backdrop className="fixed inset-0 bg-barrier transition-opacity duration-200 starting:opacity-0" />
        <Dialog.Popup className="fixed inset-y-0 left-0 flex w-76 max-w-[85%] flex-col bg-surface pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)] outline-none transition-[translate] duration-200 starting:-translate-x-full">
          <div className="flex items-center gap-3 px-4 pt-4 pb-3">
            <BrandMark size={40} />
            <div className="min-w-0">
              <Dialog.Title className="display-18">Korvalo</Dialog.Title>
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
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  )
}
