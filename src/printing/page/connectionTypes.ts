/*
 * Turns a printer's connection into what pages can show: an icon, a short label and an address.
 * Both functions treat whatever is neither network nor Bluetooth as a Windows printer, so a new
 * connection type needs its own branch in each.
 */
import { Bluetooth, type LucideIcon, Network, Printer } from 'lucide-react'
import type { PrinterConfig, PrinterConnectionType } from '../PrinterConfig'
import { isSharedWindowsPrinter } from '../printerForm'

export const connectionIcons: Record<PrinterConnectionType, LucideIcon> = {
  network: Network,
  bluetooth: Bluetooth,
  usb: Printer,
}

export function connectionLabel({ connectionType, usbPath }: PrinterConfig): string {
  if (connectionType === 'network') return 'Réseau'
  if (connectionType === 'bluetooth') return 'Bluetooth'
  return isSharedWindowsPrinter(usbPath ?? '') ? 'Partagée (Windows)' : 'USB (Windows)'
}

export function connectionAddress(printer: PrinterConfig): string {
  const { connectionType, ipAddress, port, bluetoothName, bluetoothAddress, usbPath } = printer
  if (connectionType === 'network') return `${ipAddress ?? ''}:${port ?? ''}`
  // An empty name is passed over as well as a missing one, which ?? wouldn't do.
  if (connectionType === 'bluetooth') return bluetoothName || bluetoothAddress || 'Bluetooth'
  return usbPath || 'Imprimante Windows'
}
