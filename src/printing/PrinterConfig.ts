import { fieldsOfRecord } from '../settings/readStoredRecord'

/** `usb` is a printer installed on a Windows PC. */
export type PrinterConnectionType = 'network' | 'bluetooth' | 'usb'
export type PrinterPaperSize = 'mm58' | 'mm80'
/** The connector pin that opens the cash drawer. */
export type DrawerPin = 2 | 5

/** A ticket printer of the shop. The list lies as JSON in the setting `printers`. */
export interface PrinterConfig {
  id: string
  name: string
  connectionType: PrinterConnectionType
  ipAddress: string | null
  port: number | null
  bluetoothAddress: string | null
  bluetoothName: string | null
  /** Its name in the print system of the PC, or the path of a shared one. */
  usbPath: string | null
  paperSize: PrinterPaperSize
  isDefault: boolean
  /** A cash drawer hangs on this printer. */
  openDrawer: boolean
  drawerPin: DrawerPin
  bluetoothFastWrite: boolean
  /** "receipt", "kitchen" or "bar". */
  role: string
}

const connectionTypes: PrinterConnectionType[] = ['network', 'bluetooth', 'usb']
const paperSizes = { mm58: '58mm', mm80: '80mm' } as const

/** Throws when one of them is unreadable: the list is then unreadable as a whole. */
export function readPrinters(json: string): PrinterConfig[] {
  const records: unknown = JSON.parse(json)
  if (!Array.isArray(records)) throw new TypeError('Not a list')
  return records.map(readPrinter)
}

function readPrinter(record: unknown): PrinterConfig {
  const field = fieldsOfRecord(record)
  const [id, name] = [field('id', 'string'), field('name', 'string')]
  if (id === null || name === null) throw new TypeError('A printer without id or name')
  return {
    id,
    name,
    connectionType: connectionTypes.find(type => type === field('connectionType', 'string')) ?? 'network',
    ipAddress: field('ipAddress', 'string'),
    port: field('port', 'number'),
    bluetoothAddress: field('bluetoothAddress', 'string'),
    bluetoothName: field('bluetoothName', 'string'),
    usbPath: field('usbPath', 'string'),
    paperSize: (record as { paperSize?: unknown }).paperSize === paperSizes.mm58 ? 'mm58' : 'mm80',
    isDefault: field('isDefault', 'boolean') ?? false,
    openDrawer: field('openDrawer', 'boolean') ?? false,
    drawerPin: (record as { drawerPin?: unknown }).drawerPin === 5 ? 5 : 2,
    bluetoothFastWrite: field('bluetoothFastWrite', 'boolean') ?? true,
    role: field('role', 'string') ?? 'receipt',
  }
}

export function writePrinters(printers: PrinterConfig[]): string {
  return JSON.stringify(printers.map(printer => ({ ...printer, paperSize: paperSizes[printer.paperSize] })))
}

/** The printer of sale tickets: that of the counter before any other, the default one before the first. */
export function choosePrinter(printers: PrinterConfig[]): PrinterConfig | undefined {
  const receiptPrinters = printers.filter(({ role }) => role === 'receipt')
  const among = receiptPrinters.length > 0 ? receiptPrinters : printers
  return among.find(({ isDefault }) => isDefault) ?? among[0]
}
