import { currentUserId } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Product, ProductPack } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { type OpenedLot, PackOpening } from './PackOpening'
import { type NewSaleUnit, PackService, type SaleUnitInfo } from './PackService'
import { ProductRepository } from './ProductRepository'

/** The sale units of a product, for its form and the till. */
export class PackCalls {
  private readonly packs: PackService
  private readonly opening: PackOpening
  private readonly products: ProductRepository

  constructor(db: AppDatabase) {
    this.packs = new PackService(db)
    this.opening = new PackOpening(db)
    this.products = new ProductRepository(db)
  }

  /** The largest units first, each followed by those that come out of it. */
  saleUnitsOf(productId: number): SaleUnitInfo[] {
    return this.packs.saleUnitsOf(productId)
  }

  /** The box that the product comes out of. */
  parentOf(productId: number): { pack: ProductPack; parent: Pick<Product, 'id' | 'name'> } | null {
    const pack = this.packs.packOf(productId)
    const parent = pack && this.products.productRowById(pack.parentId)
    return parent ? { pack, parent: { id: parent.id, name: parent.name } } : null
  }

  createSaleUnit(unit: NewSaleUnit): number {
    return this.packs.createSaleUnit(unit)
  }

  /** A price left out stays as it is. */
  updateSaleUnit(packId: number, factor: number, price?: number): void {
    this.packs.updateSaleUnit(packId, factor, price)
  }

  removeSaleUnit(packId: number): void {
    this.packs.removeSaleUnit(packId)
  }

  /** Opens one box into its units. The lots are what `closePack` takes. */
  openPack(packId: number): { boxName: string; openedLots: OpenedLot[] } {
    const pack = this.existingPack(packId)
    const openedLots = this.opening.openPack(pack, 1, currentUserId())
    return { boxName: this.products.productRowById(pack.parentId)!.name, openedLots }
  }

  closePack(packId: number, openedLots: OpenedLot[]): void {
    this.opening.closePack(this.existingPack(packId), openedLots, currentUserId())
  }

  private existingPack(id: number): ProductPack {
    const pack = this.packs.findPack(id)
    if (!pack) throw new Refused('Article introuvable.')
    return pack
  }
}
