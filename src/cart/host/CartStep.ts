/*
 * Asks for the rights that a cart needs before it is sold, and clears away its paused copy when
 * the sale is recorded. `question` looks at the manual discount first and at the price types
 * second and gives back one question at a time, so a cart that needs both rights is asked about
 * its price once the discount is authorised. Approvals and the paused sale are both found by the
 * cart's key.
 */
import { eq } from 'drizzle-orm'
import { authoriserOf } from '../../auth/host/demandRight'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { Question } from '../../checkout/Question'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import { formatMoney } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PriceTypesTable } from '../../data/db/tables'
import { type Cart, type CartLine, manualDiscount } from '../Cart'
import { priceTypeAction } from '../priceTypeAction'
import { HeldSaleRepository } from './HeldSaleRepository'

/** Whatever is scanned is sold at this price. */
const scannedPriceTypeId = 1

/** A discount and another price than the usual one take a right, whoever gave them to the cart. */
export class CartStep implements SaleStep {
  private readonly products: ProductRepository
  private readonly heldSales: HeldSaleRepository

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.heldSales = new HeldSaleRepository(db)
  }

  question({ cart }: SaleInHand): Question | undefined {
    const { key } = cart
    const discount = manualDiscount(cart)
    // The amount is looked up along with the key, as leave for a small discount is not leave for a
    // bigger one.
    if (discount > 0 && authoriserOf('pos.discount', { key, amount: discount }) === undefined) {
      const action = `Remise de ${formatMoney(discount)} sur le panier`
      return { kind: 'right', right: 'pos.discount', action, amount: discount }
    }
    const line = this.specialPrice(cart)
    if (line && authoriserOf('pos.price_type', { key }) === undefined) {
      return { kind: 'right', right: 'pos.price_type', action: priceTypeAction(line.priceTypeName, line.productName) }
    }
  }

  /**
   * With 2 as the default type, a line at type 3 is special when its product also has a price at
   * 2, but not when 3 is all it has.
   */
  private specialPrice({ items }: Cart): CartLine | undefined {
    const { id, isDefault } = PriceTypesTable
    const usual = this.db.select({ id }).from(PriceTypesTable).where(eq(isDefault, true)).all()
    const usualIds = new Set([scannedPriceTypeId, ...usual.map(({ id }) => id)])
    return items.find(line => !usualIds.has(line.priceTypeId) && !this.isOnlyPrice(line))
  }

  /** An article that is sold at one price has nothing else to choose. */
  private isOnlyPrice({ productId, priceTypeId }: CartLine): boolean {
    const prices = this.products.pricesOf(productId)
    // A product that has no price left fails this too, so its line takes the right unless its type
    // is a usual one.
    return prices.length === 1 && prices[0]?.priceTypeId === priceTypeId
  }

  record({ cart }: SaleInHand): undefined {
    // For a cart that was never paused this finds nothing to delete.
    this.heldSales.deleteHeldCart(cart.key)
  }
}
