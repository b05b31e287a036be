import { Refused } from '../../app/Refused'
import { currentUserId, demandRight } from '../../auth/host/demandRight'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { ProductBatch } from '../../data/db/tables'
import { type ExpiringLot, type ExpiringTotal, LotService, type NewLot } from './LotService'

/** The lots of a product, and those that expire soon. */
export class LotCalls {
  private readonly lots: LotService
  private readonly medicines: MedicineRepository

  constructor(db: AppDatabase) {
    this.lots = new LotService(db)
    this.medicines = new MedicineRepository(db)
  }

  /** The lots with something left, first to expire first, and the part of the stock that none of them holds. */
  lotsOfProduct(productId: number): { lots: ProductBatch[]; untracked: number } {
    return { lots: this.lots.lotsOf(productId), untracked: this.lots.untrackedQuantity(productId) }
  }

  /** Expired, or expiring within 90 days: `count` of them, from this place on. */
  expiringLots(from: number, count: number): ExpiringLot[] {
    return this.lots.expiringLots(from, count)
  }

  expiringTotals(): ExpiringTotal[] {
    return this.lots.expiringTotals()
  }

  addLot(lot: Pick<NewLot, 'productId' | 'quantity' | 'batchNumber' | 'expiryDate' | 'isNewGoods'>): number {
    demandRight('products.manage')
    return this.lots.addLot({ ...lot, purchaseId: null, userId: currentUserId() })
  }

  /** Corrects what is left in the lot; the stock itself stays as it is. */
  correctLot(lotId: number, quantity: number): void {
    demandRight('products.manage')
    const lot = this.lots.findLot(lotId)
    if (!lot) throw new Refused('Ce lot n’existe plus.')
    this.lots.setLotQuantity(lot, quantity)
  }

  /** Takes the whole lot out of the stock, as a loss. */
  writeOffLot(lotId: number): void {
    demandRight('stock.adjust')
    const lot = this.lots.findLot(lotId)
    if (lot && this.medicines.isNarcotic(lot.productId)) {
      throw new Refused('Enregistrez la destruction dans le registre des stupéfiants.')
    }
    this.lots.writeOffLot(lotId, currentUserId())
  }
}
