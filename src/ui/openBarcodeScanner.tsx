import { BarcodeScannerPage, type CodeHandler } from './BarcodeScannerPage'
import { showDialog } from './showDialog'

/** Reads one code with the camera; nothing when the user leaves without one. */
export function openBarcodeScanner(title: string): Promise<string | undefined> {
  return showDialog<string>(close => <BarcodeScannerPage title={title} close={close} />)
}

/** Hands code after code to the handler until the user leaves. */
export function openScannerPage(onCode: CodeHandler, title: string): Promise<void> {
  return showDialog(close => <BarcodeScannerPage title={title} onCode={onCode} close={() => close()} />)
}
