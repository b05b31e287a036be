/*
 * Fetches the restocks recorded on the portal, books each as purchases in a transaction of its
 * own, and acknowledges them together at the end. The server may send a restock again, so lines
 * are recognised by product and reference among the movements already there. A restock is booked
 * whole or not at all; if one fails, those before it stay booked, nothing is acknowledged, and the
 * next pull passes over what is already in the stock.
 */
import { setImmediate as letOthersWork } from 'node:timers/promises'
import { and, eq, lte, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import type { RestockPullResult } from '../../catalog/feedNotices'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Product, StockMovementsTable } from '../../data/db/tables'
import { StockRepository } from '../../stock/host/StockRepository'
import { scanCodeIn } from '../CatalogItem'
import { isAbsent, type JsonObject, listIn, numberIn, objectIn, optionalText, textIn } from '../jsonFields'
import { type ServerClient, ServerFault } from './ServerClient'

/** What the server is told of each line. */
interface LineAnswer {
  /**
   * Handed back just as the server sent it, unchecked.
   */
  id: unknown
  result: 'applied' | 'missing'
}

/** Puts into the stock what the owner has recorded as bought on the shop's portal. */
export class RestockPullClient {
  private readonly products: ProductRepository
  private readonly packs: PackService
  private readonly stock: StockRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly server: ServerClient,
  ) {
    this.products = new ProductRepository(db)
    this.packs = new PackService(db)
    this.stock = new StockRepository(db)
  }

  async pull(): Promise<RestockPullResult> {
    const { status, body } = await this.request('/restocks/pull')
    if (status !== 200) throw new ServerFault(`HTTP ${status}`)
    const { restocks } = objectIn(body, 'réponse')
    const result: RestockPullResult = { references: [], appliedCount: 0, totalQuantity: 0 }
    const answers = []
    for (const restock of isAbsent(restocks) ? [] : listIn(restocks, 'restocks')) {
      await letOthersWork()
      this.server.refuseWhenClosed()
      // An unreadable restock throws out of the whole pull, before the acknowledgement. Restocks
      // already applied are committed by then and are found as booked next time.
      answers.push(this.applyRestock(objectIn(restock, 'restocks'), result))
    }
    if (answers.length > 0) await this.acknowledge(answers)
    return result
  }

  private applyRestock(restock: JsonObject, result: RestockPullResult): object {
    const reference = textIn(restock, 'reference')
    const lines = listIn(restock.items, 'items').map(line => objectIn(line, 'items'))
    const notes = ["Réapprovisionnement depuis l'espace client", optionalText(restock.supplier)]
      .filter(Boolean)
      .join(' · ')
    // All lines go in or none. That is what lets isBooked conclude from one earlier movement of a
    // product that its other lines in this restock were booked too.
    const items = this.db.transaction(() => {
      // The same product may stand on several lines: only an earlier booking makes one superfluous.
      const newest = this.newestMovement()
      return lines.map((line): LineAnswer => {
        const product = this.matchProduct(line)
        // A missing product doesn't stop the others. Nothing is written for it, so it can still be
        // booked if the restock comes again once the product exists.
        if (!product) return { id: line.id, result: 'missing' }
        if (!this.isBooked(product, reference, newest)) {
          const quantity = this.applyItem(product, line, { reference, notes })
          // A quantity of 0 or less is still passed on to the stock, but raises neither the count
          // nor the total.
          if (quantity > 0) result.appliedCount++
          result.totalQuantity += Math.max(0, quantity)
        }
        // Also said of a line that was booked earlier: the server learns that it is in the stock,
        // not that it has just been put there.
        return { id: line.id, result: 'applied' }
      })
    })
    // After the transaction, so that only a restock that went through is listed. One booked
    // entirely by an earlier pull is listed as well.
    result.references.push(reference)
    return { id: restock.id, items }
  }

  /**
   * 0 while there are no movements, so that no line then counts as booked.
   */
  private newestMovement(): number {
    return this.db.get<{ id: number }>(sql`select coalesce(max(id), 0) as id from ${StockMovementsTable}`)!.id
  }

  /**
   * Movements above newest belong to the restock being applied. If 40 is the newest id and two
   * lines name the same product, the first becomes movement 41; since 41 is above 40, the second
   * line is still booked.
   */
  private isBooked({ id }: Product, reference: string, newest: number): boolean {
    const { productId, reference: booked, id: movement } = StockMovementsTable
    const isEarlier = and(eq(productId, id), eq(booked, reference), lte(movement, newest))
    return this.db.select({ movement }).from(StockMovementsTable).where(isEarlier).limit(1).get() !== undefined
  }

  /**
   * Throws when the quantity is missing or no number, which undoes the whole restock. A missing or
   * negative cost only leaves the cost price alone, while 0 is accepted.
   */
  private applyItem({ id }: Product, line: JsonObject, origin: { reference: string; notes: string }): number {
    const quantity = numberIn(line, 'quantity')
    this.stock.adjustStock({ ...origin, productId: id, type: 'purchase', userId: currentUserId(), quantity })
    const costPrice = line.unit_cost
    if (typeof costPrice === 'number' && costPrice >= 0) {
      this.products.updateProduct(id, { costPrice })
      // Packs derive their cost from the parent, so they have to follow once its new cost is
      // written.
      this.packs.syncPackChildren(id)
    }
    return quantity
  }

  /** The server may know the product by an id that it no longer has here: its codes have the last word. */
  private matchProduct(line: JsonObject): Product | undefined {
    const codes = { barcode: scanCodeIn(line.barcode), sku: optionalText(line.sku) }
    // A missing id becomes the text 'undefined' or 'null', which the test for digits turns away.
    const localId = String(line.product_local_id)
    const named = /^\d+$/.test(localId) ? this.products.findLiveProduct(Number(localId)) : undefined
    // An id whose codes disagree is dropped in favour of a search by the codes alone. If these
    // find nothing, the line is missing rather than booked on the wrong product.
    return named && hasCodes(named, codes) ? named : this.products.findByCodes(codes)
  }

  /** Without it the restocks come again, and change nothing. */
  private async acknowledge(restocks: object[]): Promise<void> {
    // A failure here must not fail the pull: the stock is already booked, and the caller still
    // needs the result to show.
    try {
      await this.request('/restocks/ack', { restocks })
    } catch (error) {
      this.server.logFault(`📦 [RESTOCK] accusé de réception non envoyé : ${(error as Error).message}`)
    }
  }

  private request(path: string, body?: object) {
    return this.server.request(path, {
      body,
      headers: ['Accept', 'Content-Type', 'X-Product', 'X-Api-Key', 'X-Device-Id', 'X-App-Version'],
      seconds: 30,
    })
  }
}

/** A code that either side lacks contradicts nothing, but for the SKU, which every product has. */
function hasCodes(product: Product, { barcode, sku }: { barcode?: string; sku?: string }): boolean {
  // A product without a barcode therefore agrees with any barcode in the line, but a SKU in the
  // line has to be the product's own.
  return (!barcode || !product.barcode || product.barcode === barcode) && (!sku || product.sku === sku)
}
