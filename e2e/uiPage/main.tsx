import '../../src/ui/theme.css'
import { createRoot } from 'react-dom/client'
import { actAsInstrument } from '../../src/ui/actAsInstrument'
import { DesignGalleryScreen } from '../../src/ui/DesignGalleryScreen'
import { OverlayHost } from '../../src/ui/OverlayHost'
import { openBarcodeScanner, openScannerPage } from '../../src/ui/openBarcodeScanner'
import { showConfirmDialog } from '../../src/ui/showConfirmDialog'
import { showDialog } from '../../src/ui/showDialog'
import { WhatsAppSendDialog } from '../../src/ui/WhatsAppSendDialog'

const showWhatsAppSendDialog = (phone: string | null, savePhone: (phone: string) => Promise<void>) =>
  showDialog<boolean>(close => (
    <WhatsAppSendDialog
      title="Relancer Awa Koné"
      message="Bonjour Awa, il vous reste 4 500 FCFA à régler."
      customer={{ name: 'Awa Koné', phone, savePhone }}
      close={close}
    />
  ))

const calls = { openBarcodeScanner, openScannerPage, showWhatsAppSendDialog, showConfirmDialog }
declare global {
  interface Window {
    ui: typeof calls
  }
}

window.ui = calls
actAsInstrument()
createRoot(document.getElementById('root') as HTMLElement).render(
  <>
    <main className="h-full overflow-y-auto">{location.hash === '#design' && <DesignGalleryScreen />}</main>
    <OverlayHost />
  </>,
)
