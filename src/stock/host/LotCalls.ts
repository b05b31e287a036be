import { currentUserId, showsCosts } from '../../auth/host/demandRight'
import type { MedicineRepository } from '../../catalog/host/MedicineRepository'
import type { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { ProductBatch } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { type ExpiringLot, type ExpiringTotal, type LotRest, LotService, type NewLot } from './LotService'

/** The lots of a product, and those that expire soon. */
export class LotCalls {
  private readonly lots: LotService

  constructor(
    db: AppDatabase,
    private readonly medicines: MedicineRepository,
    private readonly products: ProductRepository,
  ) {
    this.lots = new LotService(db)
  }

  /** The lots with something left, first to expire first, and the part of the stock that none of them holds. */
  lotsOfProduct(productId: number): { lots: ProductBatch[]; untracked: number } {
    return { lots: this.lots.lotsOf(productId), untracked: this.lots.untrackedQuantity(productId) }
  }

  /** Expired, or expiring within 90 days: `count` of them, from this place on. */
  expiringLots(from: number, count: number): ExpiringLot[] {
    const lots = this.lots.expiringLots(from, count)
    return showsCosts() ? lots : lots.map(lot => ({ ...lot, costPrice: 0 }))
  }

  expiringTotals(): ExpiringTotal[] {
    const totals = this.lots.expiringTotals()
    return showsCosts() ? totals : totals.map(total => ({ ...total, value: 0 }))
  }

  addLot(lot: Pick<NewLot, 'productId' | 'quantity' | 'batchNumber' | 'expiryDate' | 'isNewGoods'>): number {
    if (!this.products.findLiveProduct(lot.productId)) throw new Refused('Article introuvable.')
    return this.lots.addLot({ ...lot, purchaseId: null, userId: currentUserId() })
  }

  /** Corrects what is left in the lot by what was found more or less; the stock itself stays as it is. */
  correctLot(lotId: number, difference: number): void {
    const lot = this.lots.findLot(lotId)
    if (!lot) throw new Refused("Ce lot n'existe plus.")
    this.lots.setLotQuantity(lot, lot.quantity + difference)
  }

  restOfLot(lotId: number): LotRest[] {
    return this.lots.restOfLot(lotId)
  }

  /** Empties the lot, and these others with it. What is still there of it leaves the stock, as a loss. */
  writeOffLot(lotId: number, isStillThere: boolean, rest: number[] = []): void {
    const lot = this.lots.findLot(lotId)
    if (lot && this.medicines.isNarcotic(lot.productId)) {
      throw new Refused('Enregistrez la destruction dans le registre des stupéfiants.')
    }
    this.lots.writeOffLot(lotId, currentUserId(), isStillThere)
    for (const id of rest) this.lots.writeOffLot(id, currentUserId())
  }
}
