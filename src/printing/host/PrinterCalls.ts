import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import { buildTestReceipt } from '../buildTestReceipt'
import type { PrinterConfig } from '../PrinterConfig'
import type { PairedDevice, PrinterLinkState, PrintResult } from '../PrinterLink'
import type { ReceiptPrintStatus } from '../ReceiptPrintStatus'
import { testNetworkPrinter } from './networkPrinter'
import type { PrinterService } from './PrinterService'
import type { ReceiptPrintJobs } from './ReceiptPrintJobs'

const refuse = (error: Error) => {
  throw new Refused(error.message)
}

/** What the pages ask of the printers. */
export class PrinterCalls {
  constructor(
    private readonly db: AppDatabase,
    private readonly printers: PrinterService,
    private readonly receipts: ReceiptPrintJobs,
  ) {}

  list(): PrinterConfig[] {
    return this.printers.loadPrinters()
  }

  add(printer: Omit<PrinterConfig, 'id'>): void {
    this.save(printers => {
      const id = Math.max(Date.now(), ...printers.map(({ id }) => Number(id) + 1 || 0))
      return [...printers, { id: String(id), ...printer }]
    })
  }

  /** Another may have become the default since the form was opened. */
  change(changed: PrinterConfig): void {
    this.save(printers => {
      if (!printers.some(({ id }) => id === changed.id)) throw new Refused('Cette imprimante a été supprimée.')
      return printers.map(printer =>
        printer.id === changed.id ? { ...changed, isDefault: printer.isDefault } : printer,
      )
    })
  }

  remove(id: string): void {
    this.save(printers => printers.filter(printer => printer.id !== id))
  }

  /** There is one for all roles. */
  setDefault(id: string): void {
    this.save(printers => printers.map(printer => ({ ...printer, isDefault: printer.id === id })))
  }

  /** Every change is one of the stored list, whatever the page still shows. */
  private save(change: (printers: PrinterConfig[]) => PrinterConfig[]): void {
    this.printers.savePrinters(change(this.printers.loadPrinters()))
    this.db.afterCommit(() => this.printers.renewLink())
  }

  /** On any printer, be it saved or not. */
  printTest(printer: PrinterConfig): Promise<PrintResult> {
    return this.printers.printReceiptOn(printer, buildTestReceipt())
  }

  openDrawer(printer: PrinterConfig): Promise<PrintResult> {
    return this.printers.openCashDrawer(printer)
  }

  /** Those of the PC's own print system, which names one of them for everything. */
  async installedWindowsPrinters(): Promise<string[]> {
    return this.printers.printSystem.installedPrinters().catch(refuse)
  }

  async defaultWindowsPrinter(): Promise<string | undefined> {
    return this.printers.printSystem.defaultPrinter().catch(refuse)
  }

  testConnection(ipAddress: string, port: number): Promise<boolean> {
    return testNetworkPrinter(ipAddress, port)
  }

  /** Whether printers can be reached by Bluetooth now: it is on, and this program may use it. */
  async isBluetoothAvailable(): Promise<boolean> {
    const { bluetooth } = this.printers
    return (await bluetooth.isPermitted()) && bluetooth.bluetoothEnabled()
  }

  /** None when the user has to permit the search first. */
  async listPairedDevices(): Promise<PairedDevice[] | undefined> {
    const { bluetooth } = this.printers
    if (!(await bluetooth.isPermitted())) return undefined
    return (await bluetooth.bluetoothEnabled()) ? bluetooth.listPairedDevices() : []
  }

  linkState(): PrinterLinkState {
    return this.printers.link.linkState
  }

  reconnectNow(): Promise<boolean> {
    return this.printers.reconnector.reconnectNow()
  }

  /** How the ticket of a sale made since the host has started is doing. */
  receiptStatus(saleId: number): ReceiptPrintStatus | undefined {
    return this.receipts.statusOf(saleId)
  }

  printReceiptAgain(saleId: number): Promise<void> {
    return this.receipts.printAgain(saleId)
  }
}
