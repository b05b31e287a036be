import { customerNames } from './articles'
import { writeDeliveryPapers, writeQuote, writeReturn } from './papers'
import type { InsertRow } from './rowWriter'
import { type Product, padded } from './writeCatalogue'

const hour = 3600
const day = 24 * hour
const suppliersCount = 12
/** By id: the three tills' users come after the owner and the assistant pharmacist. */
const assistant = 2
const firstCashier = 3
const tills = 3
/** The ids of cash, four kinds of mobile money and the bank card, as often as they are used. */
const methods = [1, 1, 1, 1, 1, 2, 3, 4, 5, 6]

export interface ShopSize {
  /** Of each kind: medicines, and other goods. */
  medicines: number
  otherGoods: number
  days: number
  sales: number
  /** Midnight of the first day, in seconds. */
  firstDay: number
}

interface Lot {
  id: number
  productId: number
  expiry: number
  received: number
  left: number
  receivedAt: number
}

/** Why a stock moved, when and by whom. */
interface Cause {
  type: string
  reference: string | null
  notes: string | null
  moment: number
  userId: number
}

interface Sale {
  id: number
  reference: string
  userId: number
  customerId: number | null
  moment: number
}

interface Line {
  product: Product
  quantity: number
  subtotal: number
  tax: number
}

/** The shop's sales, day by day: what is sold was in stock, and every total adds up. */
export class ShopHistory {
  private readonly stock = new Map<Product, number>()
  private readonly lotsLeft = new Map<Product, Lot[]>()
  private readonly lots: Lot[] = []
  private readonly customers = customerNames().map(name => ({ name, owed: 0, bought: 0 }))
  private readonly owedToSuppliers = new Array<number>(suppliersCount).fill(0)
  private midnight: number
  private dayNumber = 0
  private sessions = newSessions()
  private delivered: { product: Product; quantity: number }[] = []
  private prescribed = 0

  constructor(
    private readonly insert: InsertRow,
    private readonly random: () => number,
    private readonly products: Product[],
    private readonly size: ShopSize,
  ) {
    this.midnight = size.firstDay
  }

  write(): void {
    this.writeStaff()
    for (const product of this.products) {
      const cause = {
        type: 'initial',
        reference: null,
        notes: 'Stock initial',
        moment: this.midnight,
        userId: assistant,
      }
      this.receive(product, 10 + this.below(60), cause)
    }
    for (; this.dayNumber < this.size.days; this.dayNumber++) {
      this.writeSales()
      this.closeTills()
      this.closeDelivery()
      if (this.dayNumber % 365 === 364) this.countStock()
      this.midnight += day
    }
    this.writeStock()
    this.writeCustomers()
    this.writeSuppliers()
  }

  /** Nobody can sign in as them: their password is no digest. */
  private writeStaff(): void {
    const staff = { Adjointe: 2, 'Caisse 1': 4, 'Caisse 2': 4, 'Caisse 3': 4, Préparatrice: 5 }
    for (const [name, role_id] of Object.entries(staff)) {
      this.insert('users', { name, email: `${name}@korvalo.test`, password: '-', role_id })
    }
  }

  private writeSales(): void {
    const { sales, days } = this.size
    const first = Math.ceil((this.dayNumber * sales) / days)
    const end = Math.ceil(((this.dayNumber + 1) * sales) / days)
    this.prescribed = 0
    for (let index = first; index < end; index++) {
      const shareOfDay = (index - first) / (end - first)
      const moment = this.midnight + 8 * hour + Math.floor(shareOfDay * 12 * hour)
      this.writeSale(index + 1, this.numbered('TKT', index - first + 1), moment)
    }
  }

  private writeSale(id: number, reference: string, moment: number): void {
    const lines = this.pickLines()
    const subtotal = lines.reduce((sum, line) => sum + line.subtotal, 0)
    const tax = lines.reduce((sum, line) => sum + line.tax, 0)
    const total = subtotal + tax
    const customer = this.random() < 0.15 ? this.customers[this.below(this.customers.length)] : undefined
    const owed = customer && this.random() < 0.2 ? Math.floor(total / 2) : 0
    const method = methods[this.below(methods.length)]!
    const paid = method === 1 && !owed ? Math.ceil(total / 500) * 500 : total - owed
    const till = id % tills
    // The counter customer has the first id.
    const customerId = customer ? this.customers.indexOf(customer) + 2 : null
    const userId = firstCashier + till

    this.insert('sales', {
      id,
      reference,
      cash_register_id: this.sessionId(till),
      customer_id: customerId,
      user_id: userId,
      price_type_id: 1,
      subtotal,
      tax_amount: tax,
      total,
      paid_amount: paid,
      due_amount: owed,
      change_amount: paid + owed - total,
      due_date: owed ? moment + 30 * day : null,
      payment_status: owed ? 'partial' : 'paid',
      status: 'completed',
      completed_at: moment,
      created_at: moment,
      updated_at: moment,
    })
    this.insert('payments', {
      sale_id: id,
      payment_method_id: method,
      amount: paid,
      reference: method === 1 ? null : `T${id}`,
      user_id: userId,
      created_at: moment,
    })
    this.writeLines({ id, reference, userId, customerId, moment }, lines)

    const session = this.sessions[till]!
    session.count++
    session.total += total
    session.credit += owed
    session.byMethod[method]! += total - owed
    if (customer && owed) {
      customer.owed += owed
      customer.bought += total
    }
  }

  /** The first products sell best. */
  private pickLines(): Line[] {
    return Array.from({ length: 1 + Math.floor(this.random() * 4.2) }, () => {
      const product = this.products[Math.floor(this.random() ** 3 * this.products.length)]!
      const quantity = this.random() < 0.75 ? 1 : 2 + this.below(3)
      const subtotal = quantity * product.price
      return { product, quantity, subtotal, tax: Math.round((subtotal * product.taxRate) / 100) }
    })
  }

  private writeLines(sale: Sale, lines: Line[]): void {
    let prescriptionId: number | undefined
    for (const line of lines) {
      const { product, quantity, subtotal, tax } = line
      const itemId = this.insert('sale_items', {
        sale_id: sale.id,
        product_id: product.id,
        product_name: product.name,
        sku: product.sku,
        quantity,
        unit_price: product.price,
        cost_price: product.cost,
        tax_rate: product.taxRate,
        tax_amount: tax,
        subtotal,
        total: subtotal + tax,
        created_at: sale.moment,
      })
      if (this.stock.get(product)! < quantity) this.deliver(product, sale.moment)
      const notes = `Vente #${sale.reference}`
      this.move(product, -quantity, { ...sale, type: 'sale', reference: `sale:${sale.id}`, notes })
      this.takeFromLots(sale, itemId, product, quantity)
      if (sale.id % 200 === 0 && line === lines[0]) writeReturn(this.insert, sale, itemId, product)

      const list = product.medicine?.list ?? 'none'
      if (list === 'none') continue
      prescriptionId ??= this.writePrescription(sale)
      this.insert('prescription_items', {
        prescription_id: prescriptionId,
        sale_item_id: itemId,
        product_id: product.id,
        product_name: product.name,
        prescription_list: list,
        quantity,
      })
    }
  }

  private writePrescription({ id, customerId, userId, moment }: Sale): number {
    this.prescribed++
    const patient = customerId ? customerId - 2 : this.below(this.customers.length)
    return this.insert('prescriptions', {
      number: this.numbered('ORD', this.prescribed),
      sale_id: id,
      customer_id: customerId,
      patient_name: this.customers[patient]!.name,
      prescriber_name: `Dr ${this.customers[this.below(40)]!.name}`,
      prescribed_on: this.midnight,
      user_id: userId,
      validated_by: assistant,
      created_at: moment,
    })
  }

  private takeFromLots(sale: Sale, itemId: number, product: Product, quantity: number): void {
    const lots = this.lotsLeft.get(product) ?? []
    for (let missing = quantity; missing > 0 && lots[0]; ) {
      const [lot] = lots
      const taken = Math.min(missing, lot.left)
      this.insert('sale_item_batches', {
        sale_id: sale.id,
        sale_item_id: itemId,
        product_id: product.id,
        batch_id: lot.id,
        batch_number: `L${lot.id}`,
        expiry_date: lot.expiry,
        quantity: taken,
        created_at: sale.moment,
      })
      missing -= taken
      lot.left -= taken
      if (lot.left === 0) lots.shift()
    }
  }

  private deliver(product: Product, moment: number): void {
    const quantity = 20 + this.below(60)
    const total = quantity * product.cost
    this.delivered.push({ product, quantity })
    const reference = this.numbered('ACH', 1)
    this.receive(product, quantity, { type: 'purchase', reference, notes: null, moment, userId: assistant })
    this.insert('purchase_items', {
      purchase_id: this.dayNumber + 1,
      product_id: product.id,
      product_name: product.name,
      quantity,
      unit_cost: product.cost,
      total,
      previous_cost: product.cost,
    })
  }

  private receive(product: Product, quantity: number, cause: Cause): void {
    this.move(product, quantity, cause)
    if (!product.medicine) return
    const id = this.lots.length + 1
    const expiry = this.midnight + 600 * day
    const lot = { id, productId: product.id, expiry, received: quantity, left: quantity, receivedAt: cause.moment }
    this.lots.push(lot)
    const lots = this.lotsLeft.get(product)
    if (lots) lots.push(lot)
    else this.lotsLeft.set(product, [lot])
  }

  private move(product: Product, quantity: number, { type, reference, notes, moment, userId }: Cause): void {
    const before = this.stock.get(product) ?? 0
    this.stock.set(product, before + quantity)
    this.insert('stock_movements', {
      product_id: product.id,
      type,
      quantity,
      quantity_before: before,
      quantity_after: before + quantity,
      reference,
      notes,
      user_id: userId,
      created_at: moment,
    })
  }

  private closeTills(): void {
    for (const [till, { count, total, credit, byMethod }] of this.sessions.entries()) {
      const float = 50_000
      const [, inCash, ...otherMethods] = byMethod
      const card = otherMethods.pop()!
      this.insert('cash_registers', {
        id: this.sessionId(till),
        user_id: firstCashier + till,
        opened_at: this.midnight + 8 * hour,
        closed_at: this.midnight + 20 * hour,
        opening_amount: float,
        closing_amount: float + inCash!,
        expected_amount: float + inCash!,
        difference: 0,
        total_sales: total,
        total_cash: inCash!,
        total_card: card,
        total_mobile_money: otherMethods.reduce((sum, amount) => sum + amount, 0),
        total_credit: credit,
        transactions_count: count,
        status: 'closed',
        created_at: this.midnight + 8 * hour,
        updated_at: this.midnight + 20 * hour,
      })
    }
    this.sessions = newSessions()
  }

  private sessionId(till: number): number {
    return this.dayNumber * tills + till + 1
  }

  /** One delivery a day; those of the last month are still to be paid. */
  private closeDelivery(): void {
    const supplier = this.dayNumber % suppliersCount
    const total = this.delivered.reduce((sum, { product, quantity }) => sum + quantity * product.cost, 0)
    const isPaid = total === 0 || this.dayNumber < this.size.days - 30
    this.insert('purchases', {
      id: this.dayNumber + 1,
      reference: this.numbered('ACH', 1),
      supplier_id: supplier + 1,
      user_id: assistant,
      total,
      amount_paid: isPaid ? total : 0,
      payment_status: isPaid ? 'paid' : 'unpaid',
      created_at: this.midnight + 8 * hour,
    })
    if (!isPaid) this.owedToSuppliers[supplier]! += total
    writeDeliveryPapers(this.insert, {
      purchaseId: this.dayNumber + 1,
      supplierId: supplier + 1,
      reference: this.numbered('CMD', 0).slice(0, -4),
      products: this.delivered,
      total,
      isPaid,
      userId: assistant,
      midnight: this.midnight,
    })
    const year = new Date(this.midnight * 1000).getUTCFullYear()
    writeQuote(this.insert, `DEV-${year}-${padded(this.dayNumber + 1, 4)}`, this.products.slice(0, 5), this.midnight)
    this.delivered = []
  }

  /** Every product once a year; the last count is still going on. */
  private countStock(): void {
    const isLast = this.dayNumber === this.size.days - 1
    const counted = isLast ? 8000 : this.products.length
    const moment = this.midnight + 21 * hour
    const inventoryId = this.insert('inventories', {
      reference: this.numbered('INV', 1),
      name: `Inventaire ${new Date(moment * 1000).getUTCFullYear()}`,
      status: isLast ? 'in_progress' : 'completed',
      started_at: moment,
      completed_at: isLast ? null : moment,
      total_products: this.products.length,
      total_counted: counted,
      inventory_created_by: assistant,
      created_at: moment,
    })
    for (const [index, product] of this.products.entries()) {
      const stock = this.stock.get(product)!
      const isCounted = index < counted
      this.insert('inventory_items', {
        inventory_id: inventoryId,
        product_id: product.id,
        expected_quantity: stock,
        counted_quantity: isCounted ? stock : null,
        difference: isCounted ? 0 : null,
        counted_at: isCounted ? moment : null,
        item_counted_by: isCounted ? assistant : null,
      })
    }
  }

  private writeStock(): void {
    for (const [{ id }, quantity] of this.stock) this.insert('stock', { product_id: id, quantity })
    for (const { id, productId, expiry, received, left, receivedAt } of this.lots) {
      this.insert('product_batches', {
        id,
        product_id: productId,
        batch_number: `L${id}`,
        expiry_date: expiry,
        quantity: left,
        initial_quantity: received,
        created_at: receivedAt,
      })
    }
  }

  private writeCustomers(): void {
    for (const [index, { name, owed, bought }] of this.customers.entries()) {
      this.insert('customers', {
        code: `CLI${padded(index + 1, 4)}`,
        name,
        phone: `07${padded(index * 7919, 8)}`,
        credit_balance: -owed,
        total_purchases: bought,
      })
    }
  }

  private writeSuppliers(): void {
    for (const [index, balance] of this.owedToSuppliers.entries()) {
      this.insert('suppliers', { name: `Grossiste ${index + 1}`, balance })
    }
  }

  private numbered(prefix: string, number: number): string {
    const date = new Date(this.midnight * 1000).toISOString().slice(2, 10).replaceAll('-', '')
    return `${prefix}${date}${padded(number, 4)}`
  }

  private below(limit: number): number {
    return Math.floor(this.random() * limit)
  }
}

function newSessions() {
  return Array.from({ length: tills }, () => ({ count: 0, total: 0, credit: 0, byMethod: [0, 0, 0, 0, 0, 0, 0] }))
}
