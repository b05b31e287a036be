import { DialogHost } from './showDialog'
import { ToastOverlay } from './ToastOverlay'

/** What `showDialog`, `showToast` and `showAppSnack` draw in. `page`: tells one page from the next. */
export function OverlayHost({ page }: { page?: string }) {
  return (
    <>
      <DialogHost page={page} />
      <ToastOverlay />
    </>
  )
}
