/*
 * Stores repairs with their lines, advances and journal, and keeps stock and the cash register in
 * step with them. Changes to a repair's record, lines or advance first go through a guard that
 * refuses finished repairs, then do their work and leave an entry in the journal in most cases.
 * Stock moves when a part is added or removed, and cash moves before the deposit on the row is
 * changed. What is read for the pages has the unlock code and the line costs taken out; separate
 * methods give those.
 */
import { asc, desc, eq, getTableColumns, or, sql } from 'drizzle-orm'
import { currentUserId, permissionSetOf } from '../../auth/host/demandRight'
import { userNames } from '../../auth/host/userNames'
import { lineSubtotal } from '../../cart/Cart'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ProductReviewService } from '../../catalog/host/ProductReviewService'
import { sum } from '../../common/amounts'
import { formatMoney } from '../../common/format'
import { divisionDust } from '../../common/quantities'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { nextYearlyReference } from '../../data/db/nextYearlyReference'
import {
  CustomersTable,
  type Product,
  ProductsTable,
  type Repair,
  RepairEventsTable,
  RepairItemsTable,
  RepairsTable,
  TaxRatesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { PrescriptionsRepository } from '../../pharmacy/host/PrescriptionsRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { draftProblem, draftRecord, type RepairDraft } from '../RepairDraft'
import { type RepairJob, type RepairLine, repairTotal, withTaxApart } from '../RepairJob'
import { isFinished, isToCollect, type RepairStatus, repairStatusFromName } from '../RepairStatus'
import type { UnlockCodes } from './UnlockCodes'

/**
 * Older repairs beyond this count are absent from the list but can still be loaded by id or found
 * by code.
 */
const mostListed = 500

/**
 * The quantity is signed: negative when a part leaves the stock for a repair, positive when it
 * comes back.
 */
interface PartMove {
  type: 'repair' | 'repair_return'
  quantity: number
  notes: string
  repairId: number
}

/**
 * Everything is optional because one journal serves status changes, comments and money. An amount
 * is appended to the note as text.
 */
interface NewEvent {
  status?: RepairStatus
  note?: string
  amount?: number
  at?: Date
}

/** The devices in the workshop. They never leave this shop's database. */
export class RepairRepository {
  private readonly products: ProductRepository
  private readonly customers: CustomersRepository
  private readonly stock: StockRepository
  private readonly lots: LotService
  private readonly registers: CashRegisterRepository
  private readonly reviews: ProductReviewService
  private readonly prescriptions: PrescriptionsRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly codes: UnlockCodes,
  ) {
    this.products = new ProductRepository(db)
    this.customers = new CustomersRepository(db)
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
    this.registers = new CashRegisterRepository(db)
    this.reviews = new ProductReviewService(db)
    this.prescriptions = new PrescriptionsRepository(db)
  }

  /** The newest first. */
  listRepairs(): RepairJob[] {
    const { createdAt, id } = RepairsTable
    const rows = this.db
      .select({ repair: RepairsTable, customer: CustomersTable })
      .from(RepairsTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, RepairsTable.customerId))
      .orderBy(desc(createdAt), desc(id))
      .limit(mostListed)
      .all()
    // Seeded with an empty array for each listed repair, so one without lines still finds its
    // entry below.
    const items = new Map(rows.map(({ repair }) => [repair.id, [] as RepairLine[]]))
    // Fetches the lines of all listed repairs in one query instead of one per repair. The entry is
    // certain to exist, since the query is limited to these ids.
    for (const item of this.itemsOf([...items.keys()])) items.get(item.repairId)!.push(item)
    const names = userNames(this.db)
    // The list stays light: events and user names are left empty and profit is null, so these
    // values say nothing about the repair. loadRepair fills them in.
    return rows.map(({ repair, customer }) => ({
      repair: withoutCode(repair),
      items: items.get(repair.id)!.map(withoutCost),
      events: [],
      customer,
      technicianName: names.get(repair.technicianId) ?? null,
      userNames: new Map(),
      profit: null,
    }))
  }

  loadRepair(id: number): RepairJob | null {
    const repair = this.db.select().from(RepairsTable).where(eq(RepairsTable.id, id)).get()
    if (!repair) return null
    const items = this.itemsOf([id])
    const events = this.db
      .select()
      .from(RepairEventsTable)
      .where(eq(RepairEventsTable.repairId, id))
      .orderBy(desc(RepairEventsTable.createdAt), desc(RepairEventsTable.id))
      .all()
    const names = userNames(this.db)
    // Profit is computed only for users who may view reports; for the others it is null, which
    // differs from a profit of 0.
    const showsProfit = permissionSetOf(currentUserId()).allows('reports.view')
    return {
      repair: withoutCode(repair),
      items: items.map(withoutCost),
      events,
      customer: (repair.customerId !== null && this.customers.findById(repair.customerId)) || null,
      technicianName: names.get(repair.technicianId) ?? null,
      userNames: names,
      profit: showsProfit ? sum(items.map(profitOf)) : null,
    }
  }

  private itemsOf(repairIds: number[]): RepairLine[] {
    // Left joins keep free lines, which have no product, and products without a tax rate; both get
    // a rate of 0. The rate is read from the product as it is now, not from the line. Ordering by
    // id keeps lines in the order they were added.
    return this.db
      .select({ ...getTableColumns(RepairItemsTable), taxRate: sql<number>`ifnull(${TaxRatesTable.rate}, 0)` })
      .from(RepairItemsTable)
      .leftJoin(ProductsTable, eq(ProductsTable.id, RepairItemsTable.productId))
      .leftJoin(TaxRatesTable, eq(TaxRatesTable.id, ProductsTable.taxRateId))
      .where(sql`${RepairItemsTable.repairId} ${amongIds(repairIds)}`)
      .orderBy(asc(RepairItemsTable.id))
      .all()
  }

  /** By line. */
  itemCosts(id: number): Map<number, number> {
    return new Map(this.itemsOf([id]).map(item => [item.id, item.costPrice]))
  }

  /** By the number on its slip or by its serial number; the newest when there are several. */
  findByCode(text: string): number | null {
    const code = text.trim()
    // A blank search would otherwise be compared with stored serial numbers.
    if (!code) return null
    const { id, reference, serialNumber, createdAt } = RepairsTable
    // The reference is matched in capitals, so "rep" finds what "REP" does, while a serial number
    // must match exactly as typed, apart from surrounding spaces.
    const found = this.db
      .select({ id })
      .from(RepairsTable)
      .where(or(eq(reference, code.toUpperCase()), eq(serialNumber, code)))
      .orderBy(desc(createdAt), desc(id))
      .get()
    return found?.id ?? null
  }

  /** None when there is none, or when another installation has sealed it. */
  unlockCode(id: number): string | null {
    const { unlockCode } = this.repairRow(id)
    // A null code is returned as it is, without going through the unsealing.
    return unlockCode && this.codes.read(unlockCode)
  }

  repairRow(id: number): Repair {
    const repair = this.db.select().from(RepairsTable).where(eq(RepairsTable.id, id)).get()
    if (!repair) throw new Refused('Réparation introuvable')
    return repair
  }

  addEvent(repairId: number, { status, note = '', amount, at }: NewEvent): void {
    // With an amount the text reads like "Acompte encaissé : " followed by the sum. Without one, a
    // blank note is stored as null instead of an empty string.
    const text = amount === undefined ? note.trim() : `${note} : ${formatMoney(amount)}`
    this.db.insert(RepairEventsTable, { repairId, userId: currentUserId(), status, note: text || null, createdAt: at })
  }

  createRepair(draft: RepairDraft, advance: number, sessionId: number | null): number {
    const problem = draftProblem(draft)
    if (problem) throw new Refused(problem)
    if (!(advance >= 0)) throw new Refused('Acompte invalide')
    // Tested before the insert, so a refusal leaves no repair behind without its advance.
    if (advance > 0 && sessionId === null) throw new Refused("Ouvrez la caisse pour encaisser l'acompte")
    // One moment serves the yearly reference, the row and the first event, so they agree even
    // around New Year.
    const createdAt = new Date()
    const reference = nextYearlyReference(this.db, RepairsTable.reference, 'REP', createdAt)
    const values = { ...draftRecord(draft), ...this.sealedCode(draft), reference, userId: currentUserId(), createdAt }
    const id = this.db.insert(RepairsTable, values)
    this.addEvent(id, { status: 'received', at: createdAt })
    // Needs the row to exist, since takeAdvance reads it back. It skips the guard of recordAdvance
    // because a repair just created is open.
    if (advance > 0) this.takeAdvance(id, advance, sessionId!)
    return id
  }

  updateRepair(id: number, draft: RepairDraft): void {
    const problem = draftProblem(draft)
    if (problem) throw new Refused(problem)
    // Called for its refusal alone: an unknown or finished repair can't be edited.
    this.openRepair(id)
    this.update(id, { ...draftRecord(draft), ...this.sealedCode(draft), updatedAt: new Date() })
  }

  private sealedCode({ unlockCode }: RepairDraft) {
    // Three cases: an undefined code adds no key, so an update keeps the stored one; a blank code
    // seals to null and erases it; any other text is stored sealed.
    return unlockCode === undefined ? {} : { unlockCode: this.codes.seal(unlockCode) }
  }

  changeStatus(id: number, status: RepairStatus, comment: string): void {
    // Final statuses are reserved for the hand-back, which also settles the money. Setting one
    // here would close the repair without a sale.
    if (isFinished(status)) throw new Refused('Le retrait se fait avec « Rendre au client »')
    this.openRepair(id)
    const now = new Date()
    // The ready date follows the status: moving to a status awaiting collection sets it to now,
    // and going back to work clears it.
    this.update(id, { status, updatedAt: now, readyAt: isToCollect(status) ? now : null })
    this.addEvent(id, { status, note: comment, at: now })
  }

  addComment(id: number, text: string): void {
    if (!text.trim()) throw new Refused('Commentaire vide')
    // Only checks that the repair exists. Unlike the other changes, a comment is still accepted
    // once the repair is finished.
    this.repairRow(id)
    this.addEvent(id, { note: text })
  }

  recordAdvance(id: number, amount: number, sessionId: number): void {
    if (!(amount > 0)) throw new Refused('Montant invalide')
    this.openRepair(id)
    this.takeAdvance(id, amount, sessionId)
  }

  private takeAdvance(id: number, amount: number, sessionId: number): void {
    const repair = this.repairRow(id)
    // Comes first because it throws when the register isn't open for this user, leaving the
    // deposit untouched.
    this.moveCash(repair, 'repair_deposit', amount, sessionId)
    // Advances add up: 2000 already paid and 1500 more give a deposit of 3500.
    this.update(id, { depositAmount: repair.depositAmount + amount })
    this.addEvent(id, { note: 'Acompte encaissé', amount })
  }

  /** The customer takes it back, or it had been mistyped. */
  returnAdvance(id: number, amount: number, sessionId: number): void {
    if (!(amount > 0)) throw new Refused('Montant invalide')
    const repair = this.openRepair(id)
    const { depositAmount } = repair
    // Returning exactly the whole deposit is allowed and brings it to 0.
    if (amount > depositAmount) throw new Refused(`Au plus ${formatMoney(depositAmount)} : c'est l'acompte versé`)
    this.moveCash(repair, 'repair_refund', amount, sessionId)
    this.update(id, { depositAmount: depositAmount - amount })
    this.addEvent(id, { note: 'Acompte rendu', amount })
  }

  /** Advances go in and out of the user's own drawer. */
  moveCash(
    { reference }: Pick<Repair, 'reference'>,
    category: 'repair_deposit' | 'repair_refund',
    amount: number,
    sessionId: number,
  ): void {
    // Also used by the hand-back for its refund. The amount is positive both ways; the category
    // tells whether money came in or went out. It leaves the repair's deposit alone, so callers
    // update that themselves.
    const userId = currentUserId()
    this.registers.demandOpenRegister(sessionId, userId)
    const reason = `Réparation ${reference}`
    this.registers.addMovement(sessionId, { category, reason, reference, userId, amount })
  }

  /** The part leaves the stock now, not when the device is handed back. */
  addStockPart(id: number, part: { productId: number; quantity: number; unitPrice: number }): void {
    const { productId, quantity, unitPrice } = part
    if (!(quantity > 0)) throw new Refused('Quantité invalide')
    if (!(unitPrice >= 0)) throw new Refused('Prix invalide')
    const { reference } = this.openRepair(id)
    const product = this.products.productRowById(productId)
    // A product marked as deleted can still have a row, so both cases are tested.
    if (!product || product.deletedAt) throw new Refused("Cet article n'existe plus.")
    const { name, trackStock, costPrice } = product
    // Must run before any stock moves, so that a refused medicine leaves no trace.
    this.refuseListed(productId, name)
    if (trackStock) {
      const available = this.stock.stockQuantityOf(productId)
      // The tolerance lets through a quantity that exceeds the stock only by rounding left over
      // from a division.
      if (quantity > available + divisionDust)
        throw new Refused(`Stock insuffisant pour ${name} : ${shortQuantity(available)} disponible(s)`)
      const notes = `Réparation ${reference}`
      this.moveRepairStock(product, { type: 'repair', quantity: -quantity, notes, repairId: id })
    }
    const userId = currentUserId()
    // The cost is copied onto the line, so a later change of the product's cost doesn't alter the
    // profit of this repair.
    const line = { repairId: id, productId, description: name, quantity, unitPrice, costPrice, userId }
    // Remembers whether stock was really taken. removeItem relies on this rather than on the
    // product's current setting, which may have changed in between.
    this.db.insert(RepairItemsTable, { ...line, fromStock: trackStock })
    const note = trackStock ? `Pièce utilisée : ${shortQuantity(quantity)} × ${name}` : `Ajouté : ${name}`
    this.addEvent(id, { note })
  }

  /** Only the till asks for the prescription, and for whoever may dispense. */
  private refuseListed(productId: number, name: string): void {
    // A product whose classification is still pending is refused too, because it might turn out to
    // be a listed medicine.
    if (this.reviews.pendingAmong([productId]).length > 0)
      throw new Refused(`${name} : dites d'abord si c'est un médicament sur liste.`)
    if (this.prescriptions.schedulesOf([productId]).size > 0)
      throw new Refused(`${name} est un médicament sur liste : vendez-le à la caisse, avec son ordonnance.`)
  }

  addFreeLine(id: number, line: { description: string; quantity: number; unitPrice: number }): void {
    const { quantity, unitPrice } = line
    const description = line.description.trim()
    if (!description) throw new Refused('Désignation vide')
    if (!(quantity > 0 && unitPrice >= 0)) throw new Refused('Quantité ou prix invalide')
    this.openRepair(id)
    // No product is attached, so nothing touches the stock; at hand-back such a line is booked on
    // the house labour article.
    this.db.insert(RepairItemsTable, { repairId: id, description, quantity, unitPrice, userId: currentUserId() })
    this.addEvent(id, { note: `Ajouté : ${description}` })
  }

  /** Unless something has been billed since somebody was asked. */
  billEstimate(id: number, estimate: number): void {
    // The test is on the total, not on the number of lines: a repair with a single line priced at
    // 0 still gets its estimate billed. Otherwise the call does nothing and raises no error.
    if (repairTotal({ items: this.itemsOf([id]) }) === 0)
      this.addFreeLine(id, { description: 'Réparation', quantity: 1, unitPrice: estimate })
  }

  /** A part that came out of the stock goes back into it. */
  removeItem(itemId: number): void {
    const item = this.db.select().from(RepairItemsTable).where(eq(RepairItemsTable.id, itemId)).get()
    if (!item) throw new Refused("Cette ligne n'existe plus.")
    const { repairId, productId, fromStock, quantity, description } = item
    // The guard comes before the stock return and the deletion, so lines of a finished repair,
    // which may already be on a sale, stay as they are.
    const { reference } = this.openRepair(repairId)
    // Undefined for free lines, untracked products and products no longer found; these are deleted
    // without any stock movement.
    const product = fromStock && productId !== null ? this.products.productRowById(productId) : undefined
    if (product) {
      const notes = `Pièce non utilisée, réparation ${reference}`
      this.moveRepairStock(product, { type: 'repair_return', quantity, notes, repairId })
    }
    this.db.delete(RepairItemsTable, eq(RepairItemsTable.id, itemId))
    this.addEvent(repairId, { note: `${fromStock ? 'Pièce remise en stock' : 'Retiré'} : ${description}` })
  }

  private moveRepairStock({ id: productId, tracksBatches }: Product, { repairId, ...move }: PartMove): void {
    // The stock total is adjusted first because returning to lots needs the resulting quantity.
    const stockNow = this.stock.adjustStock({
      ...move,
      productId,
      reference: `repair:${repairId}`,
      userId: currentUserId(),
    })
    if (!tracksBatches) return
    // Lots expect a positive count, so a move of -3 consumes 3. A positive move goes back to the
    // lots.
    if (move.quantity < 0) this.lots.consumeLots(productId, -move.quantity)
    else this.lots.returnToLots(productId, move.quantity, stockNow)
  }

  private openRepair(id: number): Repair {
    const repair = this.repairRow(id)
    // The common guard for changes: it returns the row, so callers get the reference or deposit
    // without a second read.
    if (isFinished(repairStatusFromName(repair.status))) throw new Refused('Cette réparation est terminée')
    return repair
  }

  private update(id: number, changes: Partial<Repair>): void {
    this.db.update(RepairsTable, changes, eq(RepairsTable.id, id))
  }
}

/**
 * Replaces the code with a mere flag, so pages can tell that one exists; reading it takes
 * unlockCode().
 */
const withoutCode = ({ unlockCode, ...repair }: Repair): RepairJob['repair'] => ({
  ...repair,
  hasUnlockCode: unlockCode !== null,
})

/**
 * Keeps the cost price from reaching the pages; the hand-back gets it through itemCosts instead.
 */
const withoutCost = ({ costPrice, ...item }: RepairLine) => item

/**
 * Uses the subtotal with tax set apart. A subtotal of 2000 for 2 pieces costing 600 each leaves
 * 800.
 */
const profitOf = (line: RepairLine) => lineSubtotal(withTaxApart(line)) - line.quantity * line.costPrice

/** As the journal of repairs writes them: "2", but "2,50". */
const shortQuantity = (quantity: number) =>
  Number.isInteger(quantity) ? String(quantity) : quantity.toFixed(2).replace('.', ',')
