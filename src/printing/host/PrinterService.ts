/*
 * Brings receipts, other tickets and drawer pulses to a printer by Bluetooth, over the network or
 * through the PC's print system. Printing methods hand their bytes to `send`, which picks the way
 * by `connectionType`, and failures in sending come back as a `PrintResult` with a message. The
 * printer list is read from storage each time it is needed, but the Bluetooth link follows a
 * changed list only after `renewLink`. Closing ends the link first and then gives installed
 * printers a short time to finish.
 */
import { withinTime } from '../../common/withinTime'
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
import { Cups } from './Cups'
import { NoConnection, sendOverNetwork } from './networkPrinter'
import { PrinterReconnector } from './PrinterReconnector'
import { type PrintSystem, patienceFor } from './PrintSystem'
import { Queues } from './Queue'
import { WindowsSpooler } from './WindowsSpooler'

/** What every ticket begins with, unless the link to its printer stays open: all settings as usual, one byte a sign. */
const opening = Uint8Array.of(0x1b, 0x40, 0x1c, 0x2e)
/** Who leaves waits so long for the last ticket. */
const farewell = 1000

interface Sending {
  successMessage: string
  /** What it is called in the queue of an installed printer. */
  documentName?: string
  /**
   * On the network path this replaces `Échec connexion` when no connection could be made.
   */
  noConnection?: string
  /**
   * This and `resetLink` are only passed on to the Bluetooth link; the other two paths don't read
   * them.
   */
  keepConnected?: boolean
  resetLink?: boolean
}

/** The ticket printers of the shop: what is printed reaches each of them whole, one ticket after the other. */
export class PrinterService {
  readonly link: BluetoothLink
  readonly reconnector: PrinterReconnector
  /** Most network printers refuse a second connection while one is open. */
  private readonly networkQueues = new Queues()
  private readonly installedQueues = new Queues()
  /**
   * Shared by all jobs for installed printers. Once aborted, it stays so.
   */
  private readonly leaving = new AbortController()

  constructor(
    private readonly settings: SettingsRepository,
    private readonly preferences: PreferencesStore,
    readonly ticketHead: () => TicketHead,
    readonly bluetooth: BluetoothChannel,
    readonly printSystem: PrintSystem = process.platform === 'win32' ? new WindowsSpooler() : new Cups(),
  ) {
    // The callback uses `reconnector`, which is assigned only afterwards, so the link must not
    // report a state while it is being constructed.
    this.link = new BluetoothLink(bluetooth, ({ status }) => {
      this.reconnector.onLinkStateChanged(status)
      changed('printerLink')
    })
    // Given as a function, so that the reconnector gets the printer chosen from the list as it is
    // stored at that moment.
    this.reconnector = new PrinterReconnector(this.link, () => this.defaultReceiptPrinter())
  }

  /** None when the stored list can't be read. */
  loadPrinters(): PrinterConfig[] {
    try {
      // An empty text counts as no list. A shop that removed its last printer has `[]` stored,
      // which is not empty, so the device's old list doesn't come back.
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
    // The old link goes first; `start` then makes the present receipt printer the active one and
    // schedules a new attempt.
    await this.link.disconnectBluetooth()
    this.reconnector.start()
  }

  defaultReceiptPrinter(): PrinterConfig | undefined {
    return choosePrinter(this.loadPrinters())
  }

  /** Any ticket but that of a sale. It never fails otherwise than by saying so. */
  async print(
    printer: PrinterConfig,
    ticket: Uint8Array,
    successMessage: string,
    documentName?: string,
  ): Promise<PrintResult> {
    // The reconnector looks after the receipt printer's link alone, so tickets for other roles
    // don't ask to keep theirs.
    const keepConnected = printer.role === 'receipt'
    return this.send(printer, ticket, { successMessage, documentName, keepConnected }).catch(failedAs('Erreur: '))
  }

  openCashDrawer(printer: PrinterConfig): Promise<PrintResult> {
    const sending = {
      successMessage: 'Tiroir-caisse ouvert',
      documentName: 'Tiroir-caisse',
      noConnection: 'Echec connexion',
    }
    return this.send(printer, drawerPulse(printer.drawerPin), sending).catch(failedAs('Erreur: '))
  }

  async printReceiptOn(
    printer: PrinterConfig,
    data: ReceiptData,
    { withDrawer = false, resetLink = false } = {},
  ): Promise<PrintResult> {
    const { connectionType, bluetoothAddress, ipAddress, port, paperSize, drawerPin } = printer
    const isBluetooth = connectionType === 'bluetooth'
    // Missing settings are reported before a ticket is built. For an installed printer
    // `printOnWindowsPrinter` checks the path later.
    if (isBluetooth && !bluetoothAddress) return failure('Adresse Bluetooth non configuree')
    if (connectionType === 'network' && !(ipAddress && port)) return failure('Configuration reseau incomplete')
    try {
      // The pulse is part of the ticket's own bytes, so no other job can come between the drawer
      // and the ticket.
      const ticket = await buildReceiptTicket(data, paperSize, this.ticketHead(), withDrawer ? drawerPin : undefined)
      return await this.send(printer, ticket, {
        successMessage: isBluetooth ? 'Impression Bluetooth réussie' : 'Impression reussie',
        documentName: `Ticket ${data.number}`,
        noConnection: `Echec connexion: ${new NoConnection().message}`,
        resetLink,
      })
    } catch (error) {
      return failedAs(receiptFaults[connectionType])(error)
    }
  }

  async close(): Promise<void> {
    // Stopped before the link is closed, or a pending timer could open it again.
    this.reconnector.stop()
    await this.link.close()
    // Set before the wait below, which could otherwise last as long as the patience of every
    // queued job.
    const timer = setTimeout(() => this.leaving.abort(), farewell)
    await this.installedQueues.ended()
    clearTimeout(timer)
  }

  private async send(printer: PrinterConfig, bytes: Uint8Array, sending: Sending): Promise<PrintResult> {
    const { connectionType, bluetoothAddress, ipAddress, port } = printer
    // Bluetooth jobs leave here without `opening` and without passing through a queue of this
    // class.
    if (connectionType === 'bluetooth') return this.link.printBluetooth(bluetoothAddress, bytes, sending)
    const job = Buffer.concat([opening, bytes])
    if (connectionType === 'usb') return this.printOnWindowsPrinter(printer, job, sending)
    try {
      // The queue goes by address and port, not by the record's id, so two records for the same
      // device still take turns.
      await this.networkQueues.of(`${ipAddress}:${port}`).run(() => sendOverNetwork(printer, job))
      return { success: true, message: sending.successMessage }
    } catch (error) {
      // Other errors go on to the caller, which puts its own beginning before the message.
      if (error instanceof NoConnection) return failure(sending.noConnection ?? 'Échec connexion')
      throw error
    }
  }

  /** On one that is installed on this PC, whatever its system. */
  private async printOnWindowsPrinter({ usbPath }: PrinterConfig, job: Uint8Array, sending: Sending) {
    const { successMessage, documentName = 'Korvalo' } = sending
    if (!usbPath) return failure('Choisissez d’abord l’imprimante')
    // A function, so that the patience starts when the job's turn comes and not while it is
    // queued. Up to 32 line feeds give 8000 ms; 40 give 10 000.
    const print = () =>
      withinTime(patienceFor(job), this.leaving.signal, limit =>
        this.printSystem.print(usbPath, `Korvalo - ${documentName}`, job, limit),
      )
    try {
      await this.installedQueues.of(usbPath).run(print)
      return { success: true, message: successMessage }
    } catch (error) {
      // Answered here without a beginning, because the print system's messages are already whole
      // sentences for the user.
      return failedAs('')(error)
    }
  }
}

/**
 * For `usb` a ticket that couldn't be built ends up here; errors in printing have already become
 * results.
 */
const receiptFaults = { network: 'Erreur impression reseau: ', bluetooth: 'Erreur Bluetooth: ', usb: '' }

const failure = (message: string): PrintResult => ({ success: false, message })
/**
 * Counts on an `Error` being thrown, since its `message` is what the user reads.
 */
const failedAs = (beginning: string) => (error: unknown) => failure(beginning + (error as Error).message)
