import type { PreferencesStore } from '../../data/PreferencesStore'
import { changed } from '../../link/host/events'
import type { SettingsRepository } from '../../settings/host/SettingsRepository'
import { buildReceiptTicket } from '../buildReceiptTicket'
import { choosePrinter, type PrinterConfig, readPrinters, writePrinters } from '../PrinterConfig'
import type { PrintResult } from '../PrinterLink'
import type { ReceiptData } from '../ReceiptData'
import { drawerPulse } from '../ReceiptWriter'
import type { TicketHead } from '../TicketHead'
import type { BluetoothChannel } from './BluetoothChannel'
import { BluetoothLink } from './BluetoothLink'
import { NoConnection, sendOverNetwork } from './networkPrinter'
import { PrinterReconnector } from './PrinterReconnector'
import { Queue } from './Queue'

interface Sending {
  successMessage: string
  noConnection?: string
  keepConnected?: boolean
  resetLink?: boolean
}

/** The ticket printers of the shop: what is printed reaches each of them whole, one ticket after the other. */
export class PrinterService {
  readonly link: BluetoothLink
  readonly reconnector: PrinterReconnector
  private readonly queues = new Map<string, Queue>()

  constructor(
    private readonly settings: SettingsRepository,
    private readonly preferences: PreferencesStore,
    readonly ticketHead: () => TicketHead,
    readonly bluetooth: BluetoothChannel,
  ) {
    this.link = new BluetoothLink(bluetooth, ({ status }) => {
      this.reconnector.onLinkStateChanged(status)
      changed('printerLink')
    })
    this.reconnector = new PrinterReconnector(this.link, () => this.defaultReceiptPrinter())
  }

  /** None when the stored list can't be read. */
  loadPrinters(): PrinterConfig[] {
    try {
      return readPrinters(this.settings.get('printers') || this.preferences.getText('printers') || '[]')
    } catch (error) {
      console.error(`Erreur chargement imprimantes: ${error}`)
      return []
    }
  }

  savePrinters(printers: PrinterConfig[]): void {
    this.settings.set('printers', writePrinters(printers), { group: 'hardware' })
  }

  /** The receipt printer may be another one now. */
  async renewLink(): Promise<void> {
    await this.link.disconnectBluetooth()
    this.reconnector.start()
  }

  defaultReceiptPrinter(): PrinterConfig | undefined {
    return choosePrinter(this.loadPrinters())
  }

  /** Any ticket but that of a sale. It never fails otherwise than by saying so. */
  async print(printer: PrinterConfig, ticket: Uint8Array, successMessage: string): Promise<PrintResult> {
    const keepConnected = printer.role === 'receipt'
    return this.send(printer, ticket, { successMessage, keepConnected }).catch(failedAs('Erreur: '))
  }

  openCashDrawer(printer: PrinterConfig): Promise<PrintResult> {
    const sending = { successMessage: 'Tiroir-caisse ouvert', noConnection: 'Echec connexion' }
    return this.send(printer, drawerPulse(printer.drawerPin), sending).catch(failedAs('Erreur: '))
  }

  async printReceiptOn(
    printer: PrinterConfig,
    data: ReceiptData,
    { withDrawer = false, resetLink = false } = {},
  ): Promise<PrintResult> {
    const { connectionType, bluetoothAddress, ipAddress, port, paperSize, drawerPin } = printer
    const isBluetooth = connectionType === 'bluetooth'
    if (isBluetooth && !bluetoothAddress) return failure('Adresse Bluetooth non configuree')
    if (connectionType === 'network' && !(ipAddress && port)) return failure('Configuration reseau incomplete')
    try {
      const ticket = await buildReceiptTicket(data, paperSize, this.ticketHead(), withDrawer ? drawerPin : undefined)
      return await this.send(printer, ticket, {
        successMessage: isBluetooth ? 'Impression Bluetooth réussie' : 'Impression reussie',
        noConnection: `Echec connexion: ${new NoConnection().message}`,
        resetLink,
      })
    } catch (error) {
      return failedAs(isBluetooth ? 'Erreur Bluetooth: ' : 'Erreur impression reseau: ')(error)
    }
  }

  async close(): Promise<void> {
    this.reconnector.stop()
    await this.link.close()
  }

  private async send(printer: PrinterConfig, bytes: Uint8Array, sending: Sending): Promise<PrintResult> {
    if (printer.connectionType === 'usb')
      return failure('Imprimante Windows : utilisable seulement depuis un PC Windows')
    if (printer.connectionType === 'bluetooth')
      return this.link.printBluetooth(printer.bluetoothAddress, bytes, sending)
    try {
      await this.queueOf(printer).run(() => sendOverNetwork(printer, bytes))
      return { success: true, message: sending.successMessage }
    } catch (error) {
      if (error instanceof NoConnection) return failure(sending.noConnection ?? 'Échec connexion')
      throw error
    }
  }

  /** Most network printers refuse a second connection while one is open. */
  private queueOf({ ipAddress, port }: PrinterConfig): Queue {
    const address = `${ipAddress}:${port}`
    const queue = this.queues.get(address) ?? new Queue()
    this.queues.set(address, queue)
    return queue
  }
}

const failure = (message: string): PrintResult => ({ success: false, message })
const failedAs = (beginning: string) => (error: unknown) => failure(beginning + (error as Error).message)
