import '../../src/ui/theme.css'
import { createRoot } from 'react-dom/client'
import { OverlayHost } from '../../src/ui/OverlayHost'
import { openBarcodeScanner, openScannerPage } from '../../src/ui/openBarcodeScanner'

declare global {
  interface Window {
    openBarcodeScanner: typeof openBarcodeScanner
    openScannerPage: typeof openScannerPage
  }
}

Object.assign(window, { openBarcodeScanner, openScannerPage })
createRoot(document.getElementById('root') as HTMLElement).render(<OverlayHost />)
