import { type ApprovedDeed, dropApprovals, giveApproval } from '../../auth/host/approvals'
import { currentUserId, demandRight } from '../../auth/host/demandRight'
import { userNames } from '../../auth/host/userNames'
import { PackOpening } from '../../catalog/host/PackOpening'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { HeldSale } from '../../data/db/tables'
import { answerOnce, recordedAnswer } from '../../link/host/recordedCalls'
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

  constructor(private readonly db: AppDatabase) {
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

  /**
   * Whoever let the user give a discount, under a key of its own, answers for what it came to. More than that, such as a
   * percentage of articles added later, is asked for anew.
   */
  approveDiscount(askedKey: string, deed: Required<ApprovedDeed>): void {
    const authoriserId = demandRight('pos.discount', { key: askedKey })
    giveApproval(this.db, currentUserId(), 'pos.discount', authoriserId, deed)
    dropApprovals(this.db, askedKey)
  }

  /** The name of the colleague whose cart this is; one that nobody has asked about is the caller's from then on. */
  colleagueOf(key: string): string | undefined {
    const userId = this.userOf(key)
    return userId === currentUserId() ? undefined : userNames(this.db).get(userId)
  }

  private userOf(key: string): number {
    return answerOnce(this.db, { key }, 'cart.userOf', currentUserId) as number
  }

  /**
   * Under the name of the one whose cart it is. Gives the id of the paused sale; none for an empty cart, or one that was
   * sold without its page hearing of it.
   */
  holdSale(cart: Cart): number | null {
    if (cart.items.length === 0 || recordedAnswer(this.db, cart.key, 'sales.record')) return null
    return this.heldSales.holdSale(cart, this.userOf(cart.key))
  }

  deleteHeldSale(id: number): boolean {
    return this.heldSales.deleteHeldSale(id, currentUserId())
  }
}
