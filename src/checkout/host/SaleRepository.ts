import { and, asc, eq, gt, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { logActivity } from '../../auth/host/logActivity'
import { userNames } from '../../auth/host/userNames'
import { lineSubtotal, lineTax, type Priced, quantitiesByProduct } from '../../cart/Cart'
import { PackOpening } from '../../catalog/host/PackOpening'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { amountTolerance, sum } from '../../common/amounts'
import { afterDays } from '../../common/days'
import { roundTo3Decimals, withoutDust } from '../../common/quantities'
import { CoverageRepository } from '../../customers/host/CoverageRepository'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { TakenBackRefusal } from '../../customers/InsurerBill'
import { cashFault, paysCredit } from '../../customers/paysCredit'
import { revokedNote } from '../../customers/revokedNote'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { nextDailyReference } from '../../data/db/nextDailyReference'
import {
  ChargedRefusalsTable,
  DebtPaymentsTable,
  ReturnCreditsTable,
  ReturnLedgersTable,
} from '../../data/db/ownTables'
import { queueRowInsert, queueRowUpdate } from '../../data/db/syncQueue'
import {
  CashRegistersTable,
  type Customer,
  type Payment,
  type PaymentMethod,
  PaymentMethodsTable,
  PaymentsTable,
  type Product,
  type Repair,
  RepairsTable,
  ReturnsTable,
  type Sale,
  type SaleCoverage,
  type SaleItem,
  SaleItemBatchesTable,
  SaleItemsTable,
  SalesTable,
  UsersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { saleFigures } from '../saleFigures'
import type { PaymentInput } from '../Tender'

export type SaleItemInput = Priced &
  Pick<SaleItem, 'productId' | 'variantId' | 'productName' | 'variantName' | 'sku' | 'costPrice' | 'notes'>

export interface NewSale extends Pick<Sale, 'cashRegisterId' | 'customerId' | 'notes' | 'priceTypeId' | 'userId'> {
  items: SaleItemInput[]
  /** The insurers' parts too. */
  payments: PaymentInput[]
  discountAmount?: number
  discountPercent?: number
  /** As the customer was told. */
  paidByCreditNote: number
}

export interface SalePaymentLine {
  payment: Payment
  method: PaymentMethod
}

/** One recorded sale, as it is shown and printed. */
export interface SaleDetails {
  sale: Sale
  /** In the order of the cart: what an insurer covers is matched with them by place. */
  items: SaleItem[]
  payments: SalePaymentLine[]
  customer: Customer | null
  /** For returned goods, as money or a credit note. */
  refunded: number
}

type Covered = Pick<SaleCoverage, 'id' | 'saleId'>

export interface RevocablePayment {
  payment: Payment
  /** In cash, in a drawer that has been closed since. */
  isCounted: boolean
  /** Whose drawer the cash has gone into. */
  drawerOf: string | null
  /** The method, not cash, by which it stands on the report of a till that has been closed since. */
  signedAs: string | null
}

interface InsurerShare {
  covered: SaleCoverage
  payment: Payment
}

const usualTermDays = 30

/** The one writer of sales. Its two steps run in the transaction of whoever records the sale. */
export class SaleRepository {
  private readonly settings: SettingsRepository
  private readonly paymentMethods: PaymentMethodRepository
  private readonly products: ProductRepository
  private readonly customers: CustomersRepository
  private readonly coverages: CoverageRepository
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly packs: PackOpening
  private readonly registers: CashRegisterRepository

  constructor(private readonly db: AppDatabase) {
    this.settings = new SettingsRepository(db)
    this.paymentMethods = new PaymentMethodRepository(db)
    this.products = new ProductRepository(db)
    this.customers = new CustomersRepository(db)
    this.coverages = new CoverageRepository(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.packs = new PackOpening(db)
    this.registers = new CashRegisterRepository(db)
  }

  /** Writes the sale with its lines and payments, under a number of its own. */
  createSale(sale: NewSale): Sale {
    const { items, payments: received, discountPercent = 0, discountAmount = 0, paidByCreditNote, ...header } = sale
    const payments = [...received, ...this.fromCreditNote(header.customerId, paidByCreditNote)]
    const figures = saleFigures({ items, discountPercent, discountAmount, payments })
    const createdAt = new Date()
    const saleId = this.db.insert(SalesTable, {
      ...header,
      ...figures,
      reference: this.nextSaleNumber(createdAt),
      dueDate: figures.dueAmount > 0 ? this.dueDate(createdAt, header.customerId) : null,
      status: 'completed',
      createdAt,
    })
    queueRowInsert(this.db, 'sales', saleId)
    for (const item of items) {
      const amounts = { subtotal: lineSubtotal(item), taxAmount: lineTax(item) }
      const total = amounts.subtotal + amounts.taxAmount
      queueRowInsert(this.db, 'sale_items', this.db.insert(SaleItemsTable, { ...item, ...amounts, total, saleId }))
    }
    for (const payment of payments) {
      if (payment.amount > 0) this.addPayment({ ...payment, saleId, userId: header.userId })
    }
    return this.saleById(saleId)!
  }

  private fromCreditNote(customerId: number | null, due: number): PaymentInput[] {
    const amount = Math.min(due, this.customers.creditNoteOf(customerId))
    if (customerId === null || amount <= 0) return []
    // An account in their favour has paid all that they owed, though older sales may not say so.
    this.payDebtsByCreditNote(customerId, Number.POSITIVE_INFINITY)
    this.customers.changeBalance(customerId, -amount)
    return [{ paymentMethodId: this.paymentMethods.houseMethodId('avoir'), amount, reference: null }]
  }

  addPayment(payment: typeof PaymentsTable.$inferInsert): number {
    const id = this.db.insert(PaymentsTable, payment)
    queueRowInsert(this.db, 'payments', id)
    return id
  }

  private nextSaleNumber(now: Date): string {
    return nextDailyReference(this.db, SalesTable, this.settings.receiptPrefix(), now)
  }

  private dueDate(soldAt: Date, customerId: number | null): Date {
    const days = (customerId && this.customers.findById(customerId)?.paymentTermDays) ?? usualTermDays
    return afterDays(soldAt, days)
  }

  /** Lets the shop follow the sale: boxes opened, goods and their lots out of the stock, and the sale completed. */
  recordStockForSale(sale: Sale, userId: number): void {
    const items = this.itemsOf(sale.id)
    const origin = `sale:${sale.id}`
    this.packs.openBoxesForSale(quantitiesByProduct({ items }), origin, userId)
    const products = this.products.productRowsById(items.map(({ productId }) => productId))
    const movement = { reference: origin, notes: `Vente #${sale.reference}`, userId }
    for (const item of items) this.takeFromStock(item, products.get(item.productId), movement)
    this.completeSale(sale)
  }

  /** Puts what is due on the customer's account. Enough by itself for a sale whose goods had left the stock before. */
  completeSale({ id, customerId, dueAmount, total }: Sale): void {
    if (customerId !== null && dueAmount > 0) this.customers.addCreditSale(customerId, dueAmount, total)
    const now = new Date()
    this.db.update(SalesTable, { status: 'completed', completedAt: now, updatedAt: now }, eq(SalesTable.id, id))
  }

  private takeFromStock(
    item: SaleItem,
    product: Product | undefined,
    movement: { reference: string; notes: string; userId: number },
  ): void {
    if (!product?.trackStock) return
    const { productId, variantId, quantity } = item
    this.stock.removeStock({ ...movement, productId, variantId, quantity, type: 'sale' })
    if (product.tracksBatches) this.recordSaleLots(item)
  }

  /** The one that was billed with this sale. Its parts stay in the device. */
  repairOf(saleId: number): Repair | undefined {
    return this.db.select().from(RepairsTable).where(eq(RepairsTable.saleId, saleId)).get()
  }

  /** Says which lots the line came from. What they couldn't cover has none: a sale never takes expired goods. */
  private recordSaleLots({ id: saleItemId, saleId, productId, quantity }: SaleItem): void {
    const parts = this.lots.consumeLots(productId, quantity, false)
    const line = { saleId, saleItemId, productId }
    for (const { lot, taken } of parts) {
      const { id: batchId, batchNumber, expiryDate } = lot
      this.db.insert(SaleItemBatchesTable, { ...line, batchId, batchNumber, expiryDate, quantity: taken })
    }
    const rest = roundTo3Decimals(quantity - parts.reduce((sum, { taken }) => sum + taken, 0))
    if (rest > 0) this.db.insert(SaleItemBatchesTable, { ...line, batchId: 0, quantity: rest })
  }

  /** A later payment of what was left on the customer's account. */
  recordCreditPayment(saleId: number, payment: PaymentInput, userId: number): Payment {
    const sale = this.saleById(saleId)
    if (sale?.status !== 'completed') throw new Refused("Cette vente n'attend plus de paiement.")
    if (!(payment.amount > 0)) throw new Refused('Montant invalide')
    if (payment.amount > sale.dueAmount) throw new Refused('Le montant dépasse le reste à payer')
    const method = this.paymentMethods.list().find(({ id }) => id === payment.paymentMethodId)
    if (!method || !paysCredit(method)) throw new Refused('Ce mode de paiement ne règle pas un crédit.')
    const drawer = this.registers.findOpenRegister(userId)
    const fault = cashFault(method, drawer !== undefined)
    if (fault) throw new Refused(fault)
    const paymentId = this.addPayment({ ...payment, saleId, userId })
    this.db.insert(DebtPaymentsTable, { paymentId, registerId: drawer?.id })
    this.reduceDebt(sale, payment.amount)
    return this.db.select().from(PaymentsTable).where(eq(PaymentsTable.id, paymentId)).get()!
  }

  /** What was paid of this debt, unless goods were refunded by the same means since. */
  revocablePayments(saleId: number): RevocablePayment[] {
    const refunded = this.db.get<{ last: number | null }>(sql`
      select max(last_payment) as last from ${ReturnLedgersTable} join ${ReturnsTable} on ${ReturnsTable.id} = return_id
      where ${eq(ReturnsTable.saleId, saleId)} and refund_method = 'original'`)!
    const isTheirs = and(eq(PaymentsTable.saleId, saleId), gt(PaymentsTable.id, refunded.last ?? 0))
    if (this.saleById(saleId)?.status !== 'completed') return []
    const { isCash, name } = PaymentMethodsTable
    const isClosed = sql`${CashRegistersTable.status} is 'closed'`
    return this.db
      .select({
        payment: PaymentsTable,
        isCounted: sql<boolean>`${isCash} and ${isClosed}`.mapWith(Boolean),
        drawerOf: UsersTable.name,
        signedAs: sql<string | null>`case when ${isClosed} and not ${isCash} then ${name} end`,
      })
      .from(DebtPaymentsTable)
      .innerJoin(PaymentsTable, eq(PaymentsTable.id, DebtPaymentsTable.paymentId))
      .innerJoin(PaymentMethodsTable, eq(PaymentMethodsTable.id, PaymentsTable.paymentMethodId))
      .leftJoin(CashRegistersTable, eq(CashRegistersTable.id, DebtPaymentsTable.registerId))
      .leftJoin(UsersTable, and(eq(UsersTable.id, CashRegistersTable.userId), eq(PaymentMethodsTable.isCash, true)))
      .where(isTheirs)
      .all()
  }

  /** Taken of the wrong debt, or with a wrong amount: it stays with the sale, at nothing. */
  revokePayment(saleId: number, paymentId: number): void {
    const revocable = this.revocablePayments(saleId).find(({ payment }) => payment.id === paymentId)
    if (!revocable) throw new Refused('Ce paiement ne peut plus être annulé.')
    const { payment, isCounted, signedAs } = revocable
    const { amount, userId } = payment
    const sale = this.saleById(saleId)!
    if (isCounted) this.takeFromOwnDrawer(amount, sale.reference)
    if (signedAs) this.registers.noteRefund(currentUserId(), signedAs, amount)
    this.db.update(PaymentsTable, { reference: revokedNote(payment) }, eq(PaymentsTable.id, paymentId))
    this.lowerPayment(payment, amount)
    this.db.delete(DebtPaymentsTable, eq(DebtPaymentsTable.paymentId, paymentId))
    this.raiseDebt(sale, amount)
    const payer = sale.customerId === null ? undefined : this.customers.findById(sale.customerId)?.name
    logActivity(this.db, {
      action: 'payment_revoked',
      userId: currentUserId(),
      model: 'sales',
      modelId: saleId,
      oldValues: { reference: sale.reference, receivedBy: userNames(this.db).get(userId) },
      newValues: { payer, amount },
    })
  }

  /** The drawer that it went into is counted: entered again, it will be expected in this one, where it isn't. */
  private takeFromOwnDrawer(amount: number, reference: string): void {
    const userId = currentUserId()
    const till = this.registers.findOpenRegister(userId)
    if (!till) throw new Refused("Ouvrez d'abord votre caisse : celle qui a encaissé ce paiement est déjà comptée.")
    const reason = 'Paiement de crédit annulé'
    this.registers.addMovement(till.id, { category: 'other_out', amount, reason, reference, userId })
  }

  /** It pays what the customer owes already, the oldest first. What is left of it waits for the next sales. */
  giveCreditNote(customerId: number, amount: number): void {
    this.customers.changeBalance(customerId, amount)
    this.payDebtsByCreditNote(customerId, amount)
  }

  private payDebtsByCreditNote(customerId: number, amount: number): void {
    const { customerId: ofCustomer, status, dueAmount, id } = SalesTable
    const isOwed = and(eq(ofCustomer, customerId), eq(status, 'completed'), gt(dueAmount, amountTolerance))
    const paymentMethodId = this.paymentMethods.houseMethodId('avoir')
    let left = amount
    for (const sale of this.db.select().from(SalesTable).where(isOwed).orderBy(asc(id)).all()) {
      const part = Math.min(left, sale.dueAmount)
      if (part <= 0) return
      left -= part
      this.addPayment({ paymentMethodId, amount: part, saleId: sale.id, userId: currentUserId() })
      this.reduceDebt(sale, part)
      this.customers.changeBalance(customerId, -part)
    }
  }

  /** What this insurer has refused to pay becomes the patient's debt. */
  chargeRefusedShare(coverage: Covered, amount: number): void {
    const { saleId } = coverage
    let left = amount
    for (const { payment } of this.insurersShares(coverage)) {
      const taken = Math.min(left, payment.amount)
      left -= taken
      this.lowerPayment(payment, taken)
    }
    const sale = this.saleById(saleId)!
    const dueDate = sale.dueDate ?? this.dueDate(new Date(), null)
    this.db.update(SalesTable, { dueDate }, eq(SalesTable.id, saleId))
    this.raiseDebt(sale, amount)
    this.db.insert(ChargedRefusalsTable, { saleId, amount })
  }

  /** What is left of a credit note pays it. */
  private raiseDebt(sale: Sale, amount: number): void {
    const creditNote = this.customers.creditNoteOf(sale.customerId)
    this.reduceDebt(sale, -amount)
    if (sale.customerId !== null && creditNote > 0) this.payDebtsByCreditNote(sale.customerId, creditNote)
  }

  /** This insurer pays it after all. What the patient has paid of it meanwhile becomes a credit note. */
  takeBackRefusedShare(coverage: Covered, { charged, paid }: Omit<TakenBackRefusal, 'amount'>): void {
    const { saleId } = coverage
    let left = charged
    for (const { payment, covered } of this.insurersShares(coverage)) {
      const given = Math.min(left, covered.amount - payment.amount)
      left -= given
      this.lowerPayment(payment, -given)
    }
    const sale = this.saleById(saleId)!
    this.reduceDebt(sale, charged - paid)
    this.db.insert(ChargedRefusalsTable, { saleId, amount: -charged })
    if (sale.customerId === null || paid <= 0) return
    const paymentMethodId = this.paymentMethods.houseMethodId('avoir')
    this.addPayment({ paymentMethodId, amount: -paid, saleId, userId: currentUserId() })
    this.giveCreditNote(sale.customerId, paid)
  }

  /** What has become the patient's of what this insurer has refused. */
  chargedShare(coverage: Covered): number {
    const [own, ...others] = this.insurersShares(coverage)
    const missing = ({ payment, covered }: InsurerShare) => covered.amount - payment.amount
    // It was once taken off the payment of the first insurer, whoever refused.
    const elsewhere = sum(others.map(share => missing(share) - share.covered.rejectedAmount))
    return Math.min(own!.covered.rejectedAmount, missing(own!) + Math.max(0, elsewhere))
  }

  /** What each insurer covers of the sale, with its payment: both were recorded in the same order. This one comes first. */
  private insurersShares({ id, saleId }: Covered): InsurerShare[] {
    const { saleId: ofSale, paymentMethodId, id: paymentId } = PaymentsTable
    const isInsurers = and(eq(ofSale, saleId), eq(paymentMethodId, this.paymentMethods.findBySlug('tiers-payant')!.id))
    const payments = this.db.select().from(PaymentsTable).where(isInsurers).orderBy(asc(paymentId)).all()
    const shares = this.coverages
      .coveragesOfSale(saleId)
      .map(({ coverage: covered }, place) => ({ covered, payment: payments[place]! }))
    const isOwn = ({ covered }: InsurerShare) => covered.id === id
    return [...shares.filter(isOwn), ...shares.filter(share => !isOwn(share))]
  }

  /** As the ticket and the invoice name it. */
  correctVoucher(coverage: Covered, voucherNumber: string | null): void {
    const { payment } = this.insurersShares(coverage)[0]!
    const bon = voucherNumber ? `, bon ${voucherNumber}` : ''
    const reference = (payment.reference ?? '').replace(/(, bon .*)?$/, () => bon)
    this.db.update(PaymentsTable, { reference }, eq(PaymentsTable.id, payment.id))
  }

  private lowerPayment({ id, amount }: Payment, by: number): void {
    this.db.update(PaymentsTable, { amount: withoutDust(amount - by) }, eq(PaymentsTable.id, id))
    queueRowUpdate(this.db, 'payments', id, ['amount'])
  }

  /** Below zero the debt grows, by what was paid before. The customer's account follows. */
  reduceDebt({ id, customerId, paidAmount, dueAmount }: Sale, amount: number): void {
    const due = Math.max(0, withoutDust(dueAmount - amount))
    const paymentStatus = due > 0 ? 'partial' : 'paid'
    const paid = withoutDust(paidAmount + amount)
    const changes = { paidAmount: paid, dueAmount: due, paymentStatus, updatedAt: new Date() } as const
    this.db.update(SalesTable, changes, eq(SalesTable.id, id))
    queueRowUpdate(this.db, 'sales', id, ['amount_paid', 'amount_due', 'payment_status'])
    if (customerId !== null) this.customers.changeBalance(customerId, amount)
  }

  findSale(saleId: number): SaleDetails | undefined {
    const sale = this.saleById(saleId)
    return sale && this.loadSaleDetails(sale)
  }

  loadSaleDetails(sale: Sale): SaleDetails {
    const payments = this.db
      .select({ payment: PaymentsTable, method: PaymentMethodsTable })
      .from(PaymentsTable)
      .innerJoin(PaymentMethodsTable, eq(PaymentMethodsTable.id, PaymentsTable.paymentMethodId))
      .where(eq(PaymentsTable.saleId, sale.id))
      .orderBy(asc(PaymentsTable.id))
      .all()
    const customer = sale.customerId === null ? undefined : this.customers.findById(sale.customerId)
    return {
      sale,
      items: this.itemsOf(sale.id),
      payments,
      customer: customer ?? null,
      refunded: this.refunded(sale.id),
    }
  }

  private refunded(saleId: number): number {
    const { id, total } = ReturnsTable
    return this.db.get<{ refunded: number }>(sql`
      select total(${total} + ifnull(${ReturnCreditsTable.amount}, 0)) as refunded
      from ${ReturnsTable} left join ${ReturnCreditsTable} on ${eq(ReturnCreditsTable.returnId, id)}
      where ${eq(ReturnsTable.saleId, saleId)}`)!.refunded
  }

  saleById(id: number): Sale | undefined {
    return this.db.select().from(SalesTable).where(eq(SalesTable.id, id)).get()
  }

  itemsOf(saleId: number): SaleItem[] {
    return this.db
      .select()
      .from(SaleItemsTable)
      .where(eq(SaleItemsTable.saleId, saleId))
      .orderBy(asc(SaleItemsTable.id))
      .all()
  }
}
