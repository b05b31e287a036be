import type { CartLine } from '../../cart/Cart'
import { groupBy } from '../../common/groupBy'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { PrinterService } from '../../printing/host/PrinterService'
import { TextTickets } from '../../printing/host/TextTickets'
import { choosePrinter, type PrinterConfig } from '../../printing/PrinterConfig'
import type { ActiveDiningOrder } from '../ActiveDiningOrder'
import { buildKitchenTicketLines } from '../kitchenTickets'
import { type Station, stationForCategory, stationLabel } from '../RestaurantSettings'
import { RestaurantSettingsRepository } from './RestaurantSettingsRepository'

/** What became of the tickets of an order, by the names of their stations. */
export interface StationTickets {
  printed: string[]
  failed: string[]
  /** Why the first of them has failed. */
  error?: string
  /** In a shop without printers: what stands for all of them, and the dishes on it. */
  page?: { document: PdfDocument; dishes: CartLine[] }
}

interface Ticket {
  station: Station
  dishes: CartLine[]
}

/** Tells kitchen and bar, each on its own printer, what to prepare and what to forget. */
export class StationPrinting {
  private readonly settings: RestaurantSettingsRepository
  private readonly tickets: TextTickets

  constructor(
    db: AppDatabase,
    private readonly printers: PrinterService,
    private readonly documents: PdfDocuments,
  ) {
    this.settings = new RestaurantSettingsRepository(db)
    this.tickets = new TextTickets(printers, documents)
  }

  /** The dishes of each station, in the order of the cart; those that take no ticket too. */
  ticketsOf(dishes: CartLine[]): Ticket[] {
    const settings = this.settings.load()
    const byStation = groupBy(dishes, ({ categoryId }) => stationForCategory(settings, categoryId))
    return [...byStation].map(([station, dishes]) => ({ station, dishes }))
  }

  /** `onPrinted` follows each ticket that is out. */
  async print(
    dishes: CartLine[],
    order: ActiveDiningOrder,
    { isCancellation = false, onPrinted }: { isCancellation?: boolean; onPrinted?: (dishes: CartLine[]) => void } = {},
  ): Promise<StationTickets> {
    const tickets = this.ticketsOf(dishes).filter(({ station }) => station !== 'none')
    const answer: StationTickets = { printed: [], failed: [] }
    const linesOf = ({ station, dishes }: Ticket) => buildKitchenTicketLines(dishes, order, station, isCancellation)
    const titleOf = (label: string) =>
      isCancellation ? `Annulation · ${order.label}` : `Bon ${label} · ${order.label}`
    if (tickets.length > 0 && this.printers.loadPrinters().length === 0) {
      const labels = tickets.map(({ station }) => stationLabel(station))
      const document = await this.documents.draw('textTicket', tickets.flatMap(linesOf), titleOf(labels.join(' et ')))
      return { ...answer, printed: labels, page: { document, dishes: tickets.flatMap(ticket => ticket.dishes) } }
    }
    for (const ticket of tickets) {
      const label = stationLabel(ticket.station)
      const outcome = await this.tickets.print(linesOf(ticket), titleOf(label), this.printerForStation(ticket.station))
      const { success, message } =
        'result' in outcome ? outcome.result : { success: false, message: 'aucune imprimante disponible' }
      if (success) {
        answer.printed.push(label)
        onPrinted?.(ticket.dishes)
      } else {
        answer.failed.push(label)
        answer.error ??= message
      }
    }
    return answer
  }

  /** The bar does with the kitchen's, and both with that of the counter. */
  private printerForStation(station: Station): PrinterConfig | undefined {
    const printers = this.printers.loadPrinters()
    const roles = station === 'bar' ? ['bar', 'kitchen'] : ['kitchen']
    const own = roles.map(wanted => printers.find(({ role }) => role === wanted)).find(Boolean)
    return own ?? choosePrinter(printers)
  }
}
