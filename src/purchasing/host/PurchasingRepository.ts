/*
 * Takes delivered goods into the database together with the money side: what is owed to the
 * supplier, what has been paid, and the cash that left the till. A reception goes from `receive`
 * through `purchaseOf`, which refuses bad input before the purchase is written, to `receiveLine`
 * for stock, lots and cost, and ends in `owe`. A debt is kept twice, as the supplier's balance and
 * as `total` less `amountPaid` on his purchases, and the two have to move together. `changeDebt`
 * and `addPayment` move the balance, while `settlePurchases` and `unsettlePurchases` spread an
 * amount over the purchases and leave the balance alone.
 */
import { and, asc, desc, eq, inArray, notInArray, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { amountTolerance, sum } from '../../common/amounts'
import { formatMoney } from '../../common/format'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { nextDailyReference } from '../../data/db/nextDailyReference'
import { readRows } from '../../data/db/readRows'
import {
  type PaymentMethod,
  PaymentMethodsTable,
  type Product,
  ProductsTable,
  type Purchase,
  type PurchaseItem,
  PurchaseItemsTable,
  PurchasesTable,
  type Supplier,
  SupplierOrderItemsTable,
  type SupplierPayment,
  SupplierPaymentsTable,
  SuppliersTable,
  UnitsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { EarlierCounts } from '../../stock/host/EarlierCounts'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import {
  amountPaidNow,
  averageCost,
  firstProblem,
  handedOverNow,
  type KnownOrder,
  lineTotal,
  paymentStatusOf,
  type ReceivedProduct,
  type Reception,
  type ReceptionLineInput,
  receptionTotal,
} from '../Reception'
import { hasCome, lastPaid } from './OrderSuggestions'
import { bookRests, receiveAgainstOrder } from './receiveAgainstOrder'
import { SuppliersRepository } from './SuppliersRepository'

export interface PurchaseWithSupplier {
  purchase: Purchase
  /**
   * Null when the goods were bought without naming a supplier; no debt is then kept for them.
   */
  supplier: Supplier | null
}

export interface PurchaseDetails extends PurchaseWithSupplier {
  items: PurchaseItem[]
  /** Made for this reception. */
  payments: SupplierPayment[]
}

export interface SupplierPaymentInput {
  supplierId: number
  /** What was owed when the payment was entered. */
  shownDebt: number
  /**
   * Must be above zero and, within the tolerance, no more than the balance.
   */
  amount: number
  paymentMethodId: number
  /** A reception to settle first. */
  purchaseId: number | null
  reference: string
  notes: string
  /** The till session that the money is taken from. */
  cashRegisterId: number | null
}

/**
 * The part of a purchase that `owe` needs, so that it takes a row just inserted as well as one
 * read back.
 */
type OwedPurchase = Pick<Purchase, 'id' | 'supplierId' | 'reference' | 'total' | 'amountPaid' | 'createdAt'>

/**
 * Shared by both ways of paying, with a delivery or on its own. With a null register nothing is
 * booked in the till.
 */
interface CashOut {
  cashRegisterId: number | null
  paymentMethodId: number
  reason: string
  reference: string | null
  amount: number
}

/**
 * Older purchases beyond this number are left out of the list, even when one supplier is asked
 * for.
 */
const mostListed = 200

/** Goods received and what is paid for them. */
export class PurchasingRepository {
  private readonly suppliers: SuppliersRepository
  private readonly products: ProductRepository
  private readonly packs: PackService
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly earlierCounts: EarlierCounts
  private readonly registers: CashRegisterRepository

  constructor(private readonly db: AppDatabase) {
    this.suppliers = new SuppliersRepository(db)
    this.products = new ProductRepository(db)
    this.packs = new PackService(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.earlierCounts = new EarlierCounts(db)
    this.registers = new CashRegisterRepository(db)
  }

  /** The newest first, of one supplier or of all. */
  listPurchases(supplierId?: number): PurchaseWithSupplier[] {
    // The left join keeps purchases without a supplier, and an undefined condition filters
    // nothing. The id decides between purchases of the same moment, so the order stays stable.
    return this.db
      .select({ purchase: PurchasesTable, supplier: SuppliersTable })
      .from(PurchasesTable)
      .leftJoin(SuppliersTable, eq(SuppliersTable.id, PurchasesTable.supplierId))
      .where(supplierId === undefined ? undefined : eq(PurchasesTable.supplierId, supplierId))
      .orderBy(desc(PurchasesTable.createdAt), desc(PurchasesTable.id))
      .limit(mostListed)
      .all()
  }

  loadPurchase(id: number): PurchaseDetails | null {
    const purchase = this.db.select().from(PurchasesTable).where(eq(PurchasesTable.id, id)).get()
    if (!purchase) return null
    const items = this.db
      .select()
      .from(PurchaseItemsTable)
      .where(eq(PurchaseItemsTable.purchaseId, id))
      .orderBy(asc(PurchaseItemsTable.id))
      .all()
    // These are the payments tied to this purchase by id. `amountPaid` can be higher than their
    // sum, since a payment made for another purchase, or for none, may have settled part of this
    // one; `unsettlePurchases` lives off that difference.
    const payments = this.db
      .select()
      .from(SupplierPaymentsTable)
      .where(eq(SupplierPaymentsTable.purchaseId, id))
      .orderBy(asc(SupplierPaymentsTable.createdAt), asc(SupplierPaymentsTable.id))
      .all()
    const supplier = purchase.supplierId === null ? null : this.suppliers.findSupplier(purchase.supplierId)
    return { purchase, supplier, items, payments }
  }

  supplierPayments(supplierId: number): SupplierPayment[] {
    return this.db
      .select()
      .from(SupplierPaymentsTable)
      .where(eq(SupplierPaymentsTable.supplierId, supplierId))
      .orderBy(desc(SupplierPaymentsTable.createdAt), desc(SupplierPaymentsTable.id))
      .all()
  }

  /** Purchase prices by product, of all or only some: on these pages they are shown to whoever buys. */
  costs(among?: number[]): Map<number, number> {
    // A product that is deleted or has no cost above zero is missing from the map, rather than
    // present with 0. An empty `among` still filters, because an empty array is truthy: it does
    // not mean all.
    const { id, costPrice, deletedAt } = ProductsTable
    const isAsked = among ? sql`${id} ${amongIds(among)}` : sql`true`
    const source = sql`${ProductsTable} where ${isAsked} and ${deletedAt} is null and ${costPrice} > 0`
    // The columns must stand in the order of the tuple, id before cost, for the rows to serve as
    // map entries.
    return new Map(readRows<[id: number, cost: number]>(this.db, [id, costPrice], source))
  }

  /** What the product cost when it last came, otherwise its purchase price. */
  lastPrice(productId: number): number {
    const last = this.db.get<{ price: number }>(sql`
      select unit_cost as price from ${PurchaseItemsTable} where id = ${lastPaid(productId)}`)
    // A last price of 0, as for free goods, is kept, since `??` passes over null and undefined
    // alone. An unknown product costs 0.
    return last?.price ?? this.products.productRowById(productId)?.costPrice ?? 0
  }

  /** The most that was ever ordered or delivered of each of these products at once. */
  mostAtOnce(productIds: number[]): Map<number, number> {
    // The column is named without its table so that the same condition fits both halves of the
    // union.
    const isAsked = sql`product_id ${amongIds(productIds)}`
    // Quantities are compared line by line and not added up: deliveries of 5 and 8 and an order of
    // 12 give 12. A product without any such line is missing from the map.
    const lines = this.db.all<{ productId: number; most: number }>(sql`
      select product_id as productId, max(quantity) as most from (
        select product_id, quantity from ${PurchaseItemsTable} where ${isAsked} and ${hasCome}
        union all select product_id, quantity from ${SupplierOrderItemsTable} where ${isAsked}
      ) group by product_id`)
    return new Map(lines.map(({ productId, most }) => [productId, most]))
  }

  /**
   * Records goods received and, when they were ordered, what has come of that order and of the rest of `earlier` ones.
   * What a count has found more may have been these goods. Answers the reception's id.
   */
  receive(reception: Reception, order?: KnownOrder, earlier: number[] = [], wereCounted = false): number {
    // Has to come before the purchase is created, while the stock is still as the count left it.
    if (wereCounted) this.earlierCounts.takeBack(reception.lines)
    const purchaseId = this.createPurchase(reception)
    // The order named by the caller takes its share first; `bookRests` then deals with the earlier
    // ones. Both need the purchase id, hence the order of steps.
    if (order) receiveAgainstOrder(this.db, order, purchaseId)
    bookRests(this.db, earlier, purchaseId)
    return purchaseId
  }

  /** Takes the goods into the stock, with their lots, their cost, the debt and what is paid of it. */
  private createPurchase(reception: Reception): number {
    // Everything that `purchaseOf` can refuse is refused here, before the first write.
    const values = this.purchaseOf(reception)
    // One moment serves the reference, the purchase, the stock movements and the payment, so that
    // they can be matched later.
    const createdAt = new Date()
    const reference = nextDailyReference(this.db, PurchasesTable, 'ACH', createdAt)
    const purchase = { ...values, reference, userId: currentUserId(), createdAt }
    const purchaseId = this.db.insert(PurchasesTable, purchase)
    const { lines, updateCostPrice } = reception
    // One line after the other, because each reads the stock and cost that the previous one wrote.
    for (const line of lines) this.receiveLine(line, { purchaseId, reference, createdAt, updateCostPrice })
    // `purchase` already holds `amountPaid`, so `owe` must not add this payment to the purchase
    // again; it books the debt and the payment itself.
    this.owe({ ...purchase, id: purchaseId }, reception)
    return purchaseId
  }

  /** What is written down of a reception; refused while something is missing. What was `before` may be deleted since. */
  purchaseOf(reception: Reception, before?: PurchaseDetails) {
    const { supplierId, lines, invoiceNumber, notes } = reception
    // A deleted product is let through when the reception already contained it, so an old
    // reception can still be corrected.
    const isKnown = (id: number) => before?.items.some(({ productId }) => productId === id) ?? false
    const products = new Map(lines.map(({ productId: id }) => [id, this.received(id, isKnown(id))]))
    const problem = firstProblem(reception, id => products.get(id)!)
    if (problem) throw new Refused(problem)
    const total = receptionTotal(lines)
    const amountPaid = amountPaidNow(reception)
    // A method already used for this reception is accepted again even if it has been switched off
    // since. With nothing paid, no method is demanded at all.
    const wasPaidSo = before?.payments.some(({ paymentMethodId }) => paymentMethodId === reception.paymentMethodId)
    if (amountPaid > 0 && !wasPaidSo) this.demandMethod(reception.paymentMethodId!)
    return {
      supplierId,
      invoiceNumber: trimmedOrNull(invoiceNumber),
      total,
      amountPaid,
      paymentStatus: paymentStatusOf(total, amountPaid),
      notes: trimmedOrNull(notes),
    }
  }

  /** The debt, less what is paid with these goods and what had been paid before, `paidForThem` or too much. */
  owe(purchase: OwedPurchase, reception: Reception, paidForThem = 0): void {
    const { id: purchaseId, supplierId, reference, total, amountPaid, createdAt } = purchase
    const { paymentMethodId } = reception
    // The balance returned here already includes this delivery; the lines below count on that.
    const supplier = supplierId === null ? null : this.changeDebt(supplierId, total)
    // A supplier who was paid too much has a negative balance, which now pays for these goods.
    // From a balance of -30 and a total of 100 the new balance is 70, and 100 - 70 = 30 was paid
    // before. From 50 it becomes 150, the difference is -50, and nothing was.
    const paidBefore = supplier ? Math.max(paidForThem, total - supplier.balance) : 0
    if (paidBefore > amountTolerance) this.settlePurchases(supplier!.id, purchaseId, paidBefore)
    if (amountPaid === 0) return
    const amount = handedOverNow(reception)
    // What is handed over beyond this purchase goes to the supplier's open ones, oldest first:
    // with 120 handed over and 100 for these goods, 20 settles earlier debts. The payment below is
    // still written as one row of 120, and the till gives out 120.
    if (amount > amountPaid) this.settlePurchases(supplier!.id, null, amount - amountPaid)
    this.addPayment({
      supplier,
      purchaseId,
      paymentMethodId: paymentMethodId!,
      amount,
      reference: trimmedOrNull(reception.paymentReference),
      notes: null,
      createdAt,
    })
    this.recordTillCashOut({
      cashRegisterId: reception.cashRegisterId,
      paymentMethodId: paymentMethodId!,
      reason: supplier?.name ?? 'Achat comptant',
      reference,
      amount,
    })
  }

  private received(productId: number, isKnown: boolean): ReceivedProduct {
    // A product without a unit still comes back through the left join; its `allowDecimals` is then
    // null and counts as false.
    const row = this.db
      .select({ product: ProductsTable, allowDecimals: UnitsTable.allowDecimals })
      .from(ProductsTable)
      .leftJoin(UnitsTable, eq(UnitsTable.id, ProductsTable.unitId))
      .where(eq(ProductsTable.id, productId))
      .get()
    if (!row) throw new Refused('Article introuvable.')
    const { name, tracksBatches, deletedAt } = row.product
    return { name, tracksBatches, isDeleted: deletedAt !== null && !isKnown, allowDecimals: row.allowDecimals === true }
  }

  /** A second line of the same product finds the stock and the cost that the first has left. */
  private receiveLine(
    line: ReceptionLineInput,
    purchase: { purchaseId: number; reference: string; createdAt: Date; updateCostPrice: boolean },
  ): void {
    const { productId, quantity, expiryDate } = line
    const unitCost = line.unitCost as number
    const { purchaseId, reference, createdAt, updateCostPrice } = purchase
    const product = this.products.productRowById(productId)!
    // Read before the movement below is written: both the lots sold ahead and the average cost
    // depend on the stock without this line.
    const stockBefore = this.stock.stockBeforeDelivery(productId, quantity)
    // The product was read before any change of cost, so the line keeps the cost that held until
    // now as `previousCost`.
    this.addItem(purchaseId, line, product.costPrice)
    // Of the same second as the delivery: a later one would pass for a correction of it.
    this.stock.adjustStock({ productId, type: 'purchase', quantity, reference, createdAt, userId: currentUserId() })
    const batchNumber = trimmedOrNull(line.batchNumber)
    // Goods get a lot when the product demands it, or when a date or number was entered for a
    // product that does not.
    if (product.tracksBatches || expiryDate || batchNumber)
      this.lots.addLot({ productId, quantity, batchNumber, expiryDate, purchaseId })
    // After `addLot`, so that the lot which sales made ahead of the delivery are to be taken from
    // exists.
    if (product.tracksBatches) this.lots.takeSoldAhead(productId, quantity, stockBefore)
    if (updateCostPrice) this.renewCost(product, averageCost(product.costPrice, stockBefore, quantity, unitCost))
  }

  addItem(purchaseId: number, line: ReceptionLineInput, previousCost: number, id?: number): void {
    const { productId, quantity } = line
    this.db.insert(PurchaseItemsTable, {
      id,
      purchaseId,
      productId,
      productName: this.products.productRowById(productId)!.name,
      quantity,
      unitCost: line.unitCost as number,
      total: lineTotal(line),
      previousCost,
    })
  }

  renewCost({ id, costPrice }: Product, newCost: number): void {
    // An unchanged cost leaves the product's `updatedAt` alone and spares the packs a
    // recalculation.
    if (newCost === costPrice) return
    this.products.updateProduct(id, { costPrice: newCost, updatedAt: new Date() })
    this.packs.syncPackChildren(id)
  }

  changeDebt(supplierId: number, difference: number): Supplier {
    const supplier = this.supplier(supplierId)
    // The difference may be negative, and the balance may fall below zero, which stands for money
    // paid in advance. The supplier is returned with the new balance, so the caller can go on to
    // `addPayment` without reading him again.
    const balance = supplier.balance + difference
    this.db.update(SuppliersTable, { balance, updatedAt: new Date() }, eq(SuppliersTable.id, supplierId))
    return { ...supplier, balance }
  }

  /** Pays down a supplier's debt, the oldest receptions first. */
  paySupplier(payment: SupplierPaymentInput): void {
    const { supplierId, purchaseId, amount, paymentMethodId, cashRegisterId, shownDebt } = payment
    // Written as a negation so that NaN is refused as well as zero and negative amounts.
    if (!(amount > 0)) throw new Refused('Montant invalide')
    const supplier = this.supplier(supplierId)
    this.demandMethod(paymentMethodId)
    // Whoever entered the payment decided on the debt then shown. If a delivery or another payment
    // has changed it since, the amount may no longer be what was meant.
    if (Math.abs(supplier.balance - shownDebt) > amountTolerance) {
      const [before, now] = [shownDebt, supplier.balance].map(formatMoney)
      throw new Refused(`La dette est passée de ${before} à ${now} entre-temps : vérifiez ce paiement.`)
    }
    if (amount > supplier.balance + amountTolerance)
      throw new Refused('Le montant dépasse la dette envers ce fournisseur')
    // This comes before the payment row, so a reception of another supplier is refused before
    // anything is written. It leaves the balance alone, so `supplier` is still current for
    // `addPayment`.
    this.settlePurchases(supplierId, purchaseId, amount)
    const reference = trimmedOrNull(payment.reference)
    this.addPayment({
      supplier,
      purchaseId,
      paymentMethodId,
      amount,
      reference,
      notes: trimmedOrNull(payment.notes),
    })
    this.recordTillCashOut({ cashRegisterId, paymentMethodId, reason: supplier.name, reference, amount })
  }

  /** What exceeds all that is owed pays for the next delivery. */
  settlePurchases(supplierId: number, first: number | null, amount: number): void {
    const { supplierId: ofSupplier, paymentStatus, createdAt, id } = PurchasesTable
    const open = this.db
      .select()
      .from(PurchasesTable)
      .where(and(eq(ofSupplier, supplierId), notInArray(paymentStatus, ['paid', 'cancelled'])))
      .orderBy(sql`${id} is ${first} desc`, asc(createdAt), asc(id))
      .all()
    // A `first` that does not exist is refused by the same test, since undefined differs from any
    // supplier id.
    if (first !== null && this.loadPurchase(first)?.purchase.supplierId !== supplierId)
      throw new Refused("Cette réception est d'un autre fournisseur.")
    let remaining = amount
    for (const { id: purchaseId, total, amountPaid } of open) {
      // With 100 of which 40 is paid, then 50 unpaid, an amount of 80 gives 60 to the first and 20
      // to the second. What is left after the last purchase is not written here; it shows in the
      // supplier's balance alone.
      const part = Math.min(total - amountPaid, remaining)
      // Also passes over the remaining purchases once the amount is used up.
      if (part <= 0) continue
      const paid = amountPaid + part
      const changes = { amountPaid: paid, paymentStatus: paymentStatusOf(total, paid) }
      this.db.update(PurchasesTable, changes, eq(id, purchaseId))
      remaining -= part
    }
  }

  /** What this work makes owed again is owed for deliveries again: for the `first` one, then for the newest. */
  reopenPurchases<Result>(supplierId: number | null, first: number | null, work: () => Result): Result {
    // Without a supplier there is no balance to compare, so the work simply runs.
    if (supplierId === null) return work()
    const before = this.debtWithoutPurchase(supplierId)
    const result = work()
    // The difference, and not the figure itself, is handed on, so a mismatch that was there before
    // the work stays as it was. If the work raises the balance by 40 and leaves the purchases
    // alone, 40 is taken off what they count as paid; a fall changes nothing.
    this.unsettlePurchases(supplierId, first, this.debtWithoutPurchase(supplierId) - before)
    return result
  }

  /** None, but in older files. */
  private debtWithoutPurchase(supplierId: number): number {
    const { supplierId: ofSupplier, total, amountPaid, paymentStatus } = PurchasesTable
    // SQLite's `total()` answers 0 when there are no rows, where `sum()` would answer null.
    const unpaid = this.db.get<{ amount: number }>(sql`
      select total(${total} - ${amountPaid}) as amount from ${PurchasesTable}
      where ${ofSupplier} = ${supplierId} and ${paymentStatus} <> 'cancelled'`)!
    // Money paid in advance counts as no debt: when the balance goes from -30 to 10 with nothing
    // unpaid, 10 is owed again and not 40.
    return Math.max(0, this.supplier(supplierId).balance) - unpaid.amount
  }

  /** What a delivery's own payments have paid of it stays paid. */
  private unsettlePurchases(supplierId: number, first: number | null, amount: number): void {
    // The counterpart of `settlePurchases`: it walks from the newest purchase back, so the oldest
    // debts stay settled longest.
    const { supplierId: ofSupplier, paymentStatus, createdAt, id } = PurchasesTable
    const settled = this.db
      .select({ id })
      .from(PurchasesTable)
      .where(and(eq(ofSupplier, supplierId), inArray(paymentStatus, ['partial', 'paid'])))
      .orderBy(sql`${id} is ${first} desc`, desc(createdAt), desc(id))
      .all()
    let remaining = amount
    for (const { id: purchaseId } of settled) {
      // Stops at the tolerance rather than at zero, so a rounding remainder does not reopen a paid
      // purchase.
      if (remaining <= amountTolerance) return
      const { purchase, payments } = this.loadPurchase(purchaseId)!
      const { total, amountPaid } = purchase
      // With 100 paid, 30 of it by the purchase's own payments, at most 70 can be taken back; of
      // an amount of 80 the other 10 goes to the next one. Own payments may exceed `amountPaid`
      // when the surplus went to other purchases; the part is then negative and the purchase is
      // skipped.
      const part = Math.min(amountPaid - sum(payments.map(payment => payment.amount)), remaining)
      if (part <= 0) continue
      const paid = amountPaid - part
      const changes = { amountPaid: paid, paymentStatus: paymentStatusOf(total, paid) }
      this.db.update(PurchasesTable, changes, eq(id, purchaseId))
      remaining -= part
    }
  }

  addPayment(
    payment: Pick<SupplierPayment, 'purchaseId' | 'paymentMethodId' | 'amount' | 'reference' | 'notes'> & {
      supplier: Supplier | null
      createdAt?: Date
    },
  ): void {
    // `supplier` must carry the current balance, including a debt just added, because the new
    // balance is worked out from it and overwrites the stored one.
    const { supplier, ...values } = payment
    const balanceBefore = supplier?.balance ?? 0
    const left = supplier ? balanceBefore - values.amount : 0
    // A remainder within the tolerance becomes exactly 0, so that rounding leaves no tiny debt.
    // Beyond it a negative result is kept as money paid in advance.
    const balanceAfter = Math.abs(left) <= amountTolerance ? 0 : left
    const supplierId = supplier?.id ?? null
    this.db.insert(SupplierPaymentsTable, {
      ...values,
      supplierId,
      balanceBefore,
      balanceAfter,
      userId: currentUserId(),
    })
    if (!supplier) return
    const changes = { balance: balanceAfter, updatedAt: new Date() }
    this.db.update(SuppliersTable, changes, eq(SuppliersTable.id, supplier.id))
  }

  /** Cash alone lies in the till. */
  private recordTillCashOut({ cashRegisterId, paymentMethodId, reason, reference, amount }: CashOut): void {
    if (cashRegisterId === null || !this.method(paymentMethodId)?.isCash) return
    const userId = currentUserId()
    // Demanded after the test for cash, so a payment by other means does not need an open till.
    this.registers.demandOpenRegister(cashRegisterId, userId)
    this.registers.addMovement(cashRegisterId, { category: 'supplier', reason, reference, amount, userId })
  }

  private demandMethod(id: number): void {
    const method = this.method(id)
    // An unknown method fails the first test, as an inactive one does. The method with this slug
    // is refused even while active.
    if (!method?.isActive || method.slug === 'olvex-monnaie') throw new Refused('Choisissez le moyen de paiement')
  }

  private method(id: number): PaymentMethod | undefined {
    return this.db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.id, id)).get()
  }

  private supplier(id: number): Supplier {
    const supplier = this.suppliers.findSupplier(id)
    // Refusing here lets the callers use the supplier without testing for null.
    if (!supplier) throw new Refused('Fournisseur introuvable')
    return supplier
  }
}
