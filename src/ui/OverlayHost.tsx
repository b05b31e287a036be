import { DialogHost } from './showDialog'
import { ToastOverlay } from './ToastOverlay'

/** What `showDialog`, `showToast` and `showAppSnack` draw in. The application mounts it once, inside its router. */
export function OverlayHost() {
  return (
    <>
      <DialogHost />
      <ToastOverlay />
    </>
  )
}
