import { currentUserId } from '../../auth/host/demandRight'
import { PackOpening } from '../../catalog/host/PackOpening'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { HeldSale } from '../../data/db/tables'
import { type ExpiredStockIssue, LotService } from '../../stock/host/LotService'
import type { Cart } from '../Cart'
import type { PromotionRule } from '../PromotionRule'
import { HeldSaleRepository } from './HeldSaleRepository'
import { PromotionRepository } from './PromotionRepository'

/** Why an article can't be added: both empty when it can. */
interface StockIssues {
  expired: ExpiredStockIssue[]
  /** One sentence for each unit that boxes can't supply. */
  shortages: string[]
}

/** What the cart on the page reads and keeps in the shop. */
export class CartCalls {
  private readonly promotions: PromotionRepository
  private readonly heldSales: HeldSaleRepository
  private readonly lots: LotService
  private readonly packs: PackOpening

  constructor(db: AppDatabase) {
    this.promotions = new PromotionRepository(db)
    this.heldSales = new HeldSaleRepository(db)
    this.lots = new LotService(db)
    this.packs = new PackOpening(db)
  }

  activePromotions(): PromotionRule[] {
    return this.promotions.activePromotions()
  }

  /** Of a cart that would hold these quantities, for the product being added to it. */
  stockIssues(productId: number, quantities: Map<number, number>): StockIssues {
    const wanted = new Map([[productId, quantities.get(productId) ?? 0]])
    const expired = this.lots.checkExpiredStock(wanted)
    return { expired, shortages: expired.length > 0 ? [] : this.packs.checkPackStock(quantities) }
  }

  /** Of the signed-in user. */
  listHeldSales(): HeldSale[] {
    return this.heldSales.heldSalesOfUser(currentUserId())
  }

  /** Gives the id of the paused sale; none for an empty cart. */
  holdSale(cart: Cart): number | null {
    return cart.items.length > 0 ? this.heldSales.holdSale(cart, currentUserId()) : null
  }

  deleteHeldSale(id: number): boolean {
    return this.heldSales.deleteHeldSale(id, currentUserId())
  }
}
