/** How the Bluetooth link to the receipt printer stands: `none` when that printer isn't reached by Bluetooth. */
export type PrinterLinkStatus = 'none' | 'idle' | 'connecting' | 'connected' | 'unreachable'

export interface PrinterLinkState {
  status: PrinterLinkStatus
  printerName?: string
  /** Why it is unreachable. */
  message?: string
}

export interface PrintResult {
  success: boolean
  /** For the user: what was done, or why not. */
  message: string
}

/** One that was paired in the settings of the device, printer or not. */
export interface PairedDevice {
  name: string
  address: string
}
