import { currentUserId, demandRight } from '../../auth/host/demandRight'
import { type Cart, type CartLine, unsentQuantity } from '../../cart/Cart'
import { HeldSaleRepository } from '../../cart/host/HeldSaleRepository'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { recordingKey } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import type { PrinterService } from '../../printing/host/PrinterService'
import { Queue } from '../../printing/host/Queue'
import { type TextTicketOutcome, TextTickets } from '../../printing/host/TextTickets'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { ActiveDiningOrder } from '../ActiveDiningOrder'
import type { NewDiningOrder } from '../DiningRoom'
import { buildBillTicketLines } from '../kitchenTickets'
import { sentDishes } from '../sentDishes'
import { DiningRepository } from './DiningRepository'
import { StationPrinting, type StationTickets } from './StationPrinting'

/** What the till does with the orders of a restaurant. */
export class DiningCalls {
  private readonly orders: DiningRepository
  private readonly heldSales: HeldSaleRepository
  private readonly promotions: PromotionRepository
  private readonly stations: StationPrinting
  private readonly tickets: TextTickets
  private readonly sendings = new Queue()
  /** What becomes of the tickets that tell the kitchen to forget something, by the key of the call that asked for it. */
  private readonly cancellations = new Map<string, Promise<StationTickets>>()

  constructor(
    private readonly db: AppDatabase,
    private readonly shop: ShopIdentity,
    printers: PrinterService,
    documents: PdfDocuments,
  ) {
    this.orders = new DiningRepository(db)
    this.heldSales = new HeldSaleRepository(db)
    this.promotions = new PromotionRepository(db)
    this.stations = new StationPrinting(db, printers, documents)
    this.tickets = new TextTickets(printers, documents)
  }

  /** Answers the cart of a new order, or of one that is open already. What is in the cart until then isn't lost. */
  openOrder(wanted: number | NewDiningOrder, current: Cart): Omit<Cart, 'promotions'> {
    if (current.order) {
      if (this.orders.isOpen(current.order.id)) this.saveOrder(current)
    } else if (current.items.length > 0) this.heldSales.holdSale(current, currentUserId())
    return this.orders.cartFromDiningOrder(
      typeof wanted === 'number' ? wanted : this.orders.openOrder(wanted, currentUserId()),
    )
  }

  /** None once it is paid or cancelled. */
  activeOrder(id: number): ActiveDiningOrder | null {
    return this.orders.isOpen(id) ? this.orders.describe(id) : null
  }

  /** Answers the order with what others have changed of it. */
  saveOrder(cart: Cart): ActiveDiningOrder {
    this.orders.saveCart(cart)
    return this.orders.describe(cart.order!.id)
  }

  /** Prints what is new and notes each ticket as it comes out. Without printers the page prints, and confirms. */
  sendNew(id: number): Promise<StationTickets> {
    return this.sendings.run(async () => {
      const dishes = this.db.transaction(() => {
        const unsent = this.orders.linesOf(id).map(line => ({ ...line, quantity: unsentQuantity(line) }))
        const dishes = unsent.filter(({ quantity }) => quantity > 0)
        const withoutTicket = this.stations.ticketsOf(dishes).find(({ station }) => station === 'none')
        if (withoutTicket) this.confirmSent(id, withoutTicket.dishes)
        return dishes
      })
      const printed: CartLine[] = []
      const onPrinted = (dishes: CartLine[]) => {
        printed.push(...dishes)
        this.db.transaction(() => this.orders.isOpen(id) && this.orders.notePrinted(id, dishes))
      }
      const tickets = await this.stations.print(dishes, this.orders.describe(id), { onPrinted })
      // Whoever cancelled it meanwhile could not know of these.
      if (this.orders.isCancelled(id)) await this.printCancellation(id, printed)
      return tickets
    })
  }

  /** Nothing is left to note of an order that was closed meanwhile. */
  confirmSent(id: number, dishes: CartLine[]): void {
    if (this.orders.isOpen(id)) this.orders.noteSent(id, dishes)
  }

  /** The quantity of the dish is what the kitchen is told to forget. */
  takeBack(id: number, dish: CartLine): ActiveDiningOrder {
    demandRight('restaurant.void_sent')
    this.orders.takeBack(id, dish)
    this.tellKitchen(id, [dish])
    return this.orders.describe(id)
  }

  /** True when the kitchen has to forget something. */
  cancelOrder(id: number): boolean {
    const sent = sentDishes(this.orders.linesOf(id))
    const isKitchenTold = sent.length > 0
    if (isKitchenTold) demandRight('restaurant.void_sent')
    this.orders.cancelOrder(id)
    if (isKitchenTold) this.tellKitchen(id, sent)
    return isKitchenTold
  }

  /** Whatever becomes of the page, the kitchen hears of it. */
  private tellKitchen(id: number, dishes: CartLine[]): void {
    const key = recordingKey()
    this.db.afterCommit(() => {
      const printing = this.printCancellation(id, dishes)
      printing.catch(console.error)
      if (key) this.cancellations.set(key, printing)
    })
  }

  /** How the tickets came out that the call with this key asked for. */
  async cancellationTickets(key: string): Promise<StationTickets> {
    const printing = this.cancellations.get(key)
    if (!printing) throw new Refused('la caisse a redémarré')
    this.cancellations.delete(key)
    return printing
  }

  private printCancellation(id: number, dishes: CartLine[]): Promise<StationTickets> {
    return this.stations.print(dishes, this.orders.describe(id), { isCancellation: true })
  }

  setCovers(id: number, covers: number): void {
    this.orders.setCovers(id, covers)
  }

  transferOrder(id: number, tableId: number): void {
    this.orders.transferOrder(id, tableId)
  }

  async printBill(cart: Cart): Promise<TextTicketOutcome> {
    const { id } = cart.order!
    const order = this.orders.describe(id)
    const current = { ...cart, ...order.kept, promotions: this.promotions.activePromotions() }
    const lines = buildBillTicketLines(current, order, this.shop.loadDocumentHeader().name)
    const outcome = await this.tickets.print(lines, `Addition · ${order.label}`)
    if ('result' in outcome && outcome.result.success) this.requestBill(id)
    return outcome
  }

  /** The guests have been given their bill. */
  requestBill(id: number): void {
    if (this.orders.isOpen(id)) this.orders.requestBill(id)
  }
}
