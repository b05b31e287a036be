import type { PairedDevice } from '../PrinterLink'

/** The Bluetooth of the device, which holds one link at a time. Each call answers false when it fails. */
export interface BluetoothChannel {
  bluetoothEnabled(): Promise<boolean>
  connect(address: string): Promise<boolean>
  /** Whether a link is open, to whichever printer. */
  connectionStatus(): Promise<boolean>
  writeBytes(bytes: Uint8Array): Promise<boolean>
  disconnect(): Promise<boolean>
  listPairedDevices(): Promise<PairedDevice[]>
  /** Whether this program may use Bluetooth. */
  isPermitted(): Promise<boolean>
  /** Called when the printer itself ends the link. */
  onLinkLost?: (address: string) => void
}
