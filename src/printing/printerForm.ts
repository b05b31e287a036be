import type { DrawerPin, PrinterConfig, PrinterConnectionType, PrinterPaperSize } from './PrinterConfig'
import type { PairedDevice } from './PrinterLink'

/** A printer as its form holds it: what belongs to another connection than the chosen one is only kept there. */
export interface PrinterForm {
  name: string
  connectionType: PrinterConnectionType
  ipAddress: string
  port: string
  usbPath: string
  device?: PairedDevice
  paperSize: PrinterPaperSize
  role: string
  openDrawer: boolean
  drawerPin: DrawerPin
}

const usualPort = 9100

export function printerForm(edited?: PrinterConfig): PrinterForm {
  return {
    name: edited?.name ?? '',
    connectionType: edited?.connectionType ?? 'network',
    ipAddress: edited?.ipAddress ?? '',
    port: String(edited?.port ?? usualPort),
    usbPath: edited?.usbPath ?? '',
    paperSize: edited?.paperSize ?? 'mm80',
    role: edited?.role ?? 'receipt',
    openDrawer: edited?.openDrawer ?? false,
    drawerPin: edited?.drawerPin ?? 2,
  }
}

export function printerOf(form: PrinterForm, edited?: PrinterConfig): Omit<PrinterConfig, 'id'> {
  const { name, connectionType, ipAddress, usbPath, device, paperSize, role, openDrawer, drawerPin } = form
  const only = <T>(type: PrinterConnectionType, value: T) => (connectionType === type ? value : null)
  return {
    name,
    connectionType,
    ipAddress: only('network', ipAddress.trim()),
    port: only('network', portOf(form)),
    bluetoothAddress: only('bluetooth', device?.address ?? null),
    bluetoothName: only('bluetooth', device?.name ?? null),
    usbPath: only('usb', normaliseWindowsPrinterPath(usbPath)),
    paperSize,
    isDefault: edited?.isDefault ?? false,
    openDrawer: role === 'receipt' && openDrawer,
    drawerPin,
    bluetoothFastWrite: edited?.bluetoothFastWrite ?? true,
    role,
  }
}

export const portOf = ({ port }: PrinterForm): number => Number(port) || usualPort

/** To try the drawer before anything is saved: none until it is known which printer is meant. */
export function drawerTestPrinter(form: PrinterForm, edited?: PrinterConfig): PrinterConfig | undefined {
  const printer = printerOf(form, edited)
  const bluetoothAddress = printer.bluetoothAddress ?? (form.connectionType === 'bluetooth' && edited?.bluetoothAddress)
  if (!printer.ipAddress && !printer.usbPath && !bluetoothAddress) return undefined
  return { ...printer, id: 'essai', bluetoothAddress: bluetoothAddress || null, role: 'receipt' }
}

/** To print a test before anything is saved: none until the printer has a name. */
export function windowsTestPrinter(form: PrinterForm): PrinterConfig | undefined {
  const printer = printerOf({ ...form, name: 'Test', role: 'receipt', openDrawer: false })
  return printer.usbPath ? { ...printer, id: 'test' } : undefined
}

/** Windows names a shared printer with backslashes, which not everybody finds on the keyboard. */
function normaliseWindowsPrinterPath(path: string): string {
  const trimmed = path.trim()
  return trimmed.startsWith('//') ? trimmed.replaceAll('/', '\\') : trimmed
}

export const isSharedWindowsPrinter = (path: string) => /^\s*(\\\\|\/\/)/.test(path)
