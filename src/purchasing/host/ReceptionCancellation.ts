import { and, eq, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { userNames } from '../../auth/host/userNames'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { sum } from '../../common/amounts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowUpdate } from '../../data/db/syncQueue'
import {
  CashMovementsTable,
  type Purchase,
  PurchaseItemsTable,
  PurchasesTable,
  SaleItemsTable,
  StockMovementsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { costsWithout, paidAtOnce, type ReceivedLine } from '../Reception'
import { type PurchaseDetails, PurchasingRepository } from './PurchasingRepository'
import { awaitAgain } from './receiveAgainstOrder'

/** What was taken out of a till for the delivery, and whose till has it back; null when that is closed. */
export interface ReturnedCash {
  amount: number
  tillOf: string | null
}

/** Takes back a delivery that was entered wrongly, so that it can be entered anew. */
export class ReceptionCancellation {
  private readonly purchasing: PurchasingRepository
  private readonly products: ProductRepository
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly registers: CashRegisterRepository

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
    this.products = new ProductRepository(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.registers = new CashRegisterRepository(db)
  }

  /** The articles whose stock was counted or corrected since the delivery. */
  correctedSince(purchaseId: number): string[] {
    const items = this.purchasing.loadPurchase(purchaseId)?.items ?? []
    const corrected = items.filter(({ productId }) => this.correctionSince(productId, purchaseId) !== 0)
    return [...new Set(corrected.map(({ productName }) => productName))]
  }

  /** By how much: what the shelf held more or less than had been entered. */
  private correctionSince(productId: number, purchaseId: number): number {
    const isOfProduct = sql`product_id = ${productId}`
    return this.db.get<{ quantity: number }>(sql`
      select coalesce(sum(quantity), 0) as quantity from ${StockMovementsTable}
      where ${isOfProduct} and type = 'adjustment' and ifnull(reference, '') not like 'lot:%' and id > (
        select max(id) from ${StockMovementsTable}
        where ${isOfProduct} and reference = (select reference from ${PurchasesTable} where id = ${purchaseId})
      )`)!.quantity
  }

  cancel(purchaseId: number): ReturnedCash | undefined {
    const details = this.purchasing.loadPurchase(purchaseId)
    if (!details) throw new Refused('Réception introuvable')
    const { purchase, supplier, items } = details
    const { reference, total, paymentStatus } = purchase
    if (paymentStatus === 'cancelled') throw new Refused('Cette réception est déjà annulée.')
    for (const productId of new Set(items.map(item => item.productId))) {
      this.restoreCost(productId, purchaseId)
      const entered = sum(items.filter(item => item.productId === productId).map(item => item.quantity))
      // Who counted the shelf since has seen how much really came.
      this.takeOut(productId, Math.max(0, entered + this.correctionSince(productId, purchaseId)), purchase)
    }
    awaitAgain(this.db, purchaseId)
    const cancelled = { paymentStatus: 'cancelled', amountPaid: 0 } as const
    this.db.update(PurchasesTable, cancelled, eq(PurchasesTable.id, purchaseId))
    logActivity(this.db, {
      action: 'purchase_cancelled',
      userId: currentUserId(),
      model: 'purchases',
      modelId: purchaseId,
      newValues: { reference, supplier: supplier?.name, total },
    })
    return this.takeBackPayment(details)
  }

  /** What of them has been sold leaves the stock below zero until the right delivery is entered. */
  private takeOut(productId: number, quantity: number, { id, reference }: Purchase): void {
    const notes = 'Réception annulée'
    this.stock.removeStock({ productId, quantity, type: 'purchase', reference, notes, userId: currentUserId() })
    this.lots.removeDelivery(productId, quantity, id)
  }

  /** Everything is valued as if the delivery had never come: the product, what came later, and what was sold since. */
  private restoreCost(productId: number, purchaseId: number): void {
    const product = this.products.productRowById(productId)
    if (!product) return
    const received = this.receivedSince(productId, purchaseId)
    const costs = costsWithout(purchaseId, received, product.costPrice)
    for (const [index, { id, previousCost, movementId }] of received.entries()) {
      const next = received[index + 1]
      if (previousCost !== costs[index])
        this.db.update(PurchaseItemsTable, { previousCost: costs[index] }, eq(PurchaseItemsTable.id, id))
      this.revalueSales(productId, next?.previousCost ?? product.costPrice, costs[index + 1]!, [
        movementId,
        next?.movementId,
      ])
    }
    this.purchasing.renewCost(product, costs.at(-1)!)
  }

  /** The lines of the article from this delivery on, without the stock of others that were cancelled later. */
  private receivedSince(productId: number, purchaseId: number) {
    const [came, isOfProduct] = [sql`${StockMovementsTable} as came`, sql`product_id = ${productId}`]
    return this.db.all<ReceivedLine & { movementId: number }>(sql`
      select line.id, purchase_id as purchaseId, line.quantity, unit_cost as unitCost, previous_cost as previousCost,
        came.id as movementId, came.quantity_before + (
          select coalesce(sum(quantity), 0) from ${PurchaseItemsTable} earlier
          where earlier.purchase_id = line.purchase_id and ${isOfProduct} and earlier.id < line.id
        ) + (
          select coalesce(sum(quantity), 0) from ${StockMovementsTable} as gone
          where ${isOfProduct} and type = 'purchase' and quantity < 0 and gone.id > came.id and exists (
            select 1 from ${StockMovementsTable} as wrong
            where wrong.product_id = gone.product_id and wrong.reference = gone.reference and wrong.id < came.id
          )
        ) as stockBefore
      from ${PurchaseItemsTable} line join ${PurchasesTable} on ${PurchasesTable.id} = purchase_id
      join ${came} on came.id = (
        select min(id) from ${StockMovementsTable} where ${isOfProduct} and reference = ${PurchasesTable.reference}
      )
      where line.product_id = ${productId} and purchase_id >= ${purchaseId} and payment_status <> 'cancelled'
      order by line.id`)
  }

  private revalueSales(productId: number, wrong: number, cost: number, [from, to]: [number, number?]): void {
    if (wrong === cost) return
    const sold = this.db.all<{ id: number }>(sql`
      update ${SaleItemsTable} set cost_price = ${cost}
      where product_id = ${productId} and cost_price = ${wrong} and sale_id in (
        select cast(substr(reference, 6) as integer) from ${StockMovementsTable}
        where product_id = ${productId} and type = 'sale' and id > ${from} and id < ${to ?? Number.MAX_SAFE_INTEGER}
      ) returning id`)
    for (const { id } of sold) queueRowUpdate(this.db, 'sale_items', id, ['cost_price'])
  }

  /**
   * What was paid with the delivery is entered again with the right one. A payment made since was one of its own: it
   * stays with the supplier, for other deliveries.
   */
  private takeBackPayment({ purchase, supplier, payments }: PurchaseDetails): ReturnedCash | undefined {
    const { id: purchaseId, reference, total, amountPaid } = purchase
    const owing = supplier && this.purchasing.changeDebt(supplier.id, -total)
    const entered = paidAtOnce(purchase, payments)
    const paidSince = amountPaid - (entered?.amount ?? 0)
    if (supplier && paidSince > 0) this.purchasing.settlePurchases(supplier.id, null, paidSince)
    if (!entered) return undefined
    const { paymentMethodId, amount } = entered
    const texts = { reference: `Annulation ${reference}`, notes: null }
    this.purchasing.addPayment({ ...texts, supplier: owing, purchaseId, paymentMethodId, amount: -amount })
    return this.returnCash(reference, amount)
  }

  /** Into the till that it was taken from. Once that is counted, what was really paid is known to be out of it. */
  private returnCash(reference: string, amount: number): ReturnedCash | undefined {
    const { category, reference: of } = CashMovementsTable
    const isTaken = and(eq(category, 'supplier'), eq(of, reference))
    const taken = this.db.select().from(CashMovementsTable).where(isTaken).get()
    if (!taken) return undefined
    const till = this.registers.findRegister(taken.cashRegisterId)
    if (till?.status !== 'open') return { amount, tillOf: null }
    const entry = { reason: `Annulation ${reference}`, reference, userId: currentUserId() }
    this.registers.addMovement(till.id, { category: 'other_in', amount, ...entry })
    return { amount, tillOf: userNames(this.db).get(till.userId) ?? '' }
  }
}
