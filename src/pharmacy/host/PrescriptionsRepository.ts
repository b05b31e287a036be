/*
 * Records what a sale dispensed and reads it back as views for the register, for renewals and for
 * searches. `recordForSale` copies the sale's listed lines, so these must already be stored. The
 * class inserts and reads but does not update: returns, cancelled sales and renewals are worked
 * out at each reading. Rows become views in `toViews`, which gathers items, lots, sales and
 * renewals for a whole batch at once. Where SQL narrows a search or a count, `isFoundBy` and
 * `isRenewable` settle what it leaves open. The fragments at the end refer to tables of the query
 * they are put into, so they fit only where those are present.
 */
import {
  and,
  asc,
  between,
  desc,
  eq,
  getTableColumns,
  gt,
  gte,
  isNotNull,
  isNull,
  lt,
  type SQL,
  type SQLWrapper,
  sql,
} from 'drizzle-orm'
import { userNames } from '../../auth/host/userNames'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { prescriptionListFromName } from '../../catalog/PrescriptionList'
import { sum } from '../../common/amounts'
import { lastSecondOf, startOfDay } from '../../common/days'
import { foldSearchText, globPattern, searchWords } from '../../common/foldSearchText'
import { formatCount, formatDocumentNumber } from '../../common/format'
import { groupBy } from '../../common/groupBy'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { freeReference } from '../../data/db/freeReference'
import { RenewalTimesTable } from '../../data/db/ownTables'
import { portion } from '../../data/db/portions'
import {
  MedicinesTable,
  type Prescription,
  PrescriptionItemsTable,
  PrescriptionsTable,
  ReturnItemsTable,
  type Sale,
  SaleItemBatchesTable,
  SaleItemsTable,
  SalesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { outermostBoxes } from '../../stock/host/packLinks'
import type { Period } from '../Period'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import {
  type DispensedItem,
  isCancelled,
  isRenewable,
  keptItems,
  type PrescriptionView,
  prescribedItems,
  renewalNote,
} from '../PrescriptionView'
import { isFoundBy, periodRange, type RegisterFilter, type RegisterSearch } from '../RegisterSearch'
import type { Schedules } from '../Schedules'
import { servedFor } from '../servedFor'
import { renewedAtOnce, withTimesRenewed } from '../timesRenewed'

export interface Prescriber {
  name: string
  /**
   * Null when the newest prescription of this prescriber gave none, even if an older one did.
   */
  info: string | null
}

/** What tells a prescription from others. */
export interface Paper {
  patientName: string
  prescriberName: string
  /**
   * The hour does not matter: `typedBefore` looks at the whole day.
   */
  prescribedOn: Date
}

/** More than a thousand pages take the memory of the whole machine. */
const mostPrinted = 20_000

/** The book of every prescription served. What stands in it is never changed. */
export class PrescriptionsRepository {
  private readonly medicines: MedicineRepository

  constructor(private readonly db: AppDatabase) {
    this.medicines = new MedicineRepository(db)
  }

  schedulesOf(productIds: number[]): Schedules {
    const medicines = this.medicines.medicinesAmong(productIds)
    const lists = medicines.map(
      medicine => [medicine.productId, prescriptionListFromName(medicine.prescriptionList)] as const,
    )
    // A product without an entry needs no prescription. A stored name that is no known list reads
    // as 'none' and is left out too.
    return new Map(lists.filter(([, list]) => list !== 'none'))
  }

  /** What these would be served for: of all that is still to be had, or as the rest of the last time. */
  servedBy(productIds: number[], { items, prescription }: PrescriptionView, isRest = false): DispensedItem[] {
    // With 2 renewals allowed, an item renewed 1.5 times is still to be had and one renewed twice
    // is not. For the rest of the last time that limit is lifted, since the renewal it belongs to
    // has already been counted.
    const left = prescribedItems(items).filter(item => isRest || item.timesRenewed < prescription.renewals)
    return this.medicines.medicinesAmong(productIds).flatMap(medicine => servedFor(medicine, left))
  }

  /** Of which medicine these quantities are more than one renewal, and how many they can be; none when there is no doubt. */
  renewedAtOnce(quantities: Map<number, number>, { items, prescription }: PrescriptionView) {
    const { productId, dci, dosage, form } = MedicinesTable
    // The fallback for the box is spelled out here because the shared `boxId` falls back on a
    // column of the prescription items, which this query does not read. Products that have no row
    // among the medicines drop out; the others come from the keys of `quantities`, so their
    // quantity is there.
    const served = this.db
      .select({ productId, dci, dosage, form, boxId: sql<number>`ifnull(box_id, ${productId})`, unitsInBox })
      .from(MedicinesTable)
      .leftJoin(sql`${outermostBoxes} boxes`, sql`boxes.product_id = ${productId}`)
      .where(sql`${productId} ${amongIds([...quantities.keys()])}`)
      .all()
      .map(medicine => ({ ...medicine, quantity: quantities.get(medicine.productId)! }))
    return renewedAtOnce(served, items, prescription.renewals)
  }

  /** Writes down what a sale has dispensed, each of its listed lines. */
  recordForSale(draft: PrescriptionDraft, sale: Sale, validatedBy: number | null): Prescription {
    const { patientName, prescribedOn, exempted, parentId } = draft
    // Lines without a listed medicine are not written down. A sale that has none still gets its
    // prescription, with no items.
    const lines = this.listedLines(sale.id)
    // A renewal is stored with 0 renewals, whatever the draft says, because what is left is
    // counted on its parent. The remark is worked out before this row exists, so the parent's view
    // does not yet include the renewal being written.
    const id = this.db.insert(PrescriptionsTable, {
      number: this.nextNumber(),
      saleId: sale.id,
      customerId: sale.customerId,
      patientName: patientName.trim(),
      prescriberName: trimmedOrNull(draft.prescriberName),
      prescriberInfo: trimmedOrNull(draft.prescriberInfo),
      notes: this.withRank(trimmedOrNull(draft.notes), parentId, lines),
      prescribedOn,
      exempted,
      userId: sale.userId,
      validatedBy,
      renewals: parentId === null ? draft.renewals : 0,
      parentId,
    })
    // Name, quantity and list are copied into the item, so a later change to the product does not
    // alter what was recorded.
    for (const line of lines) this.db.insert(PrescriptionItemsTable, { ...line, prescriptionId: id })
    const { times = 1 } = draft.renewed ?? {}
    // One renewal at a time is the usual case and gets no row; `timesOf` reads a missing row as 1.
    if (times !== 1) this.db.insert(RenewalTimesTable, { prescriptionId: id, times })
    return this.prescriptionById(id)!
  }

  /** Another renewal may have been served since the remark was filled in, or a medicine left out. */
  private withRank(notes: string | null, parentId: number | null, lines: { productId: number }[]): string | null {
    const renewed = parentId === null ? undefined : this.view(parentId)
    // Without a remark, or without a parent that can be found, there is no rank to correct.
    if (!notes || !renewed) return notes
    const productIds = lines.map(({ productId }) => productId)
    const note = renewalNote(this.servedBy(productIds, renewed), renewed.prescription)
    // Only a remark that begins with words like "Renouvellement 1/3" is changed, and just in that
    // part. What was typed after it stays, and so does a remark of another kind.
    return notes.replace(/^Renouvellement \d+\/\d+/, note)
  }

  /**
   * The inner join drops products that are no medicines, the filter those on no list. The items
   * keep the order of the sale's lines.
   */
  private listedLines(saleId: number) {
    const { id, productId, productName, quantity } = SaleItemsTable
    return this.db
      .select({ saleItemId: id, productId, productName, quantity, list: MedicinesTable.prescriptionList })
      .from(SaleItemsTable)
      .innerJoin(MedicinesTable, eq(MedicinesTable.productId, productId))
      .where(eq(SaleItemsTable.saleId, saleId))
      .orderBy(asc(id))
      .all()
      .map(({ list, ...line }) => ({ ...line, prescriptionList: prescriptionListFromName(list) }))
      .filter(line => line.prescriptionList !== 'none')
  }

  /** One more than the greatest of the day. */
  private nextNumber(): string {
    const { number } = PrescriptionsTable
    const today = (sequence: number) => formatDocumentNumber('ORD', new Date(), sequence)
    // Sequence 0 ends in four zeros, so ORD2503070000 gives the prefix ORD250307.
    const prefix = today(0).slice(0, -4)
    // The colon comes right after 9 in ASCII, so the range takes in numbers that go on with any
    // digit after the prefix, whatever their length.
    const greatest = this.db
      .select({ number })
      .from(PrescriptionsTable)
      .where(and(gte(number, prefix), lt(number, `${prefix}:`)))
      .orderBy(desc(number))
      .limit(1)
      .get()
    // With no number yet today the sum is 0 + 1. The greatest is found by text, so once there are
    // more than 9999 the search stays at 9999 and begins at 10000 each time; `freeReference` is
    // then what gets past the numbers in use.
    return freeReference(this.db, number, (Number(greatest?.number.slice(prefix.length)) || 0) + 1, today)
  }

  private prescriptionById(id: number): Prescription | undefined {
    return this.db.select().from(PrescriptionsTable).where(eq(PrescriptionsTable.id, id)).get()
  }

  /** The newest one, if a sale has several. */
  latestForSale(saleId: number): Prescription | undefined {
    const { saleId: sale, id } = PrescriptionsTable
    return this.db.select().from(PrescriptionsTable).where(eq(sale, saleId)).orderBy(desc(id)).limit(1).get()
  }

  /** So many of them, newest first. */
  register({ from, to }: Period, most: number, narrowing?: SQL): PrescriptionView[] {
    // `from` is included and `to` is not. A missing bound is undefined, which `and` skips, so an
    // empty period reads the whole register. The order is by id, on which the paging of
    // `lastFound` depends.
    const { id, createdAt } = PrescriptionsTable
    const rows = this.db
      .select()
      .from(PrescriptionsTable)
      .where(and(from && gte(createdAt, from), to && lt(createdAt, to), narrowing))
      .orderBy(desc(id))
      .limit(most)
      .all()
    return this.toViews(rows)
  }

  /** All that a search finds, however old. */
  allFound(search: RegisterSearch): PrescriptionView[] {
    // One more than may be printed is asked for, which is enough to tell that there are too many:
    // 20,000 are returned, 20,001 are refused.
    const found = this.lastFound(search, mostPrinted + 1)
    if (found.length <= mostPrinted) return found
    throw new Refused(`Plus de ${formatCount(mostPrinted)} ordonnances : choisissez une période plus courte.`)
  }

  /** So many of those that a search finds, newest first. */
  lastFound(search: RegisterSearch, most: number): PrescriptionView[] {
    const period = periodRange(search.period)
    // This may let through too much but must not drop anything that `isFoundBy` would accept,
    // since nobody would look for it again.
    const narrowing = roughly(search)
    const found: PrescriptionView[] = []
    let before: SQL | undefined
    for (;;) {
      const views = this.register(period, portion, and(before, narrowing))
      found.push(...views.filter(isFoundBy(search)))
      // The length of the page is taken before filtering: a short page means that the register has
      // ended, while a full page of which nothing was kept says nothing about older ones. The last
      // page may bring more than was asked for, hence the cut.
      if (views.length < portion || found.length >= most) return found.slice(0, most)
      // The next page starts below the last id read rather than at an offset, so prescriptions
      // served meanwhile do not shift it.
      before = lt(PrescriptionsTable.id, views.at(-1)!.prescription.id)
    }
  }

  /** How many `isRenewable` holds for. */
  countRenewable(): number {
    const { id, saleId, parentId, renewals } = PrescriptionsTable
    // Without a sale the answer is no for either status: such a prescription is not cancelled, and
    // as a renewal it does not count as served.
    const saleIs = (status: Sale['status']) =>
      sql`exists (select 1 from ${SalesTable} where ${SalesTable.id} = ${saleId} and ${SalesTable.status} = ${status})`
    // A medicine that was renewed less often may have been replaced: only the views tell.
    const mayLackOne = sql`exists (
      select 1 from ${PrescriptionItemsTable} as own where own.prescription_id = ${id} and ${renewals} > (
        select total(min(${timesAtOnce}, (${PrescriptionItemsTable.quantity} - ${returnedQuantity}) / own.quantity))
        from ${PrescriptionsTable}
        join ${PrescriptionItemsTable} on ${PrescriptionItemsTable.prescriptionId} = ${id}
        where ${parentId} = own.prescription_id and ${PrescriptionItemsTable.productId} = own.product_id
          and ${saleIs('completed')}))`
    // A row is sure when plain counting settles it: 2 renewals allowed and 1 served give 2 >= 1 +
    // 1. With 2 served it comes in only if some item was renewed less. Say 1 of its 2 units was
    // kept the first time and both the second: 0.5 + 1 is below 2. `total` gives 0 where `sum`
    // would give null, so an item that was not renewed at all counts as lacking.
    const rows = this.db.all<{ id: number; isSure: number }>(sql`
      with served as (
        select ${parentId} as parent, sum(${timesAtOnce}) as times from ${PrescriptionsTable}
        where ${parentId} is not null and ${saleIs('completed')} and ${wasKept} group by ${parentId}
      )
      select ${id} as id, ${renewals} >= ifnull(times, 0) + ${timesAtOnce} as isSure
      from ${PrescriptionsTable} left join served on parent = ${id}
      where ${renewals} > 0 and (${renewals} > ifnull(times, 0) or ${mayLackOne})
        and not ${saleIs('cancelled')} and not ${holdsNarcotic} and ${hasMoreThan(mistakenQuantity)}`)
    // Building views costs several queries, so only the doubtful rows go through `isRenewable`.
    // The conditions above therefore have to change together with it, as the sure rows are counted
    // without asking it.
    const unsure = rows.filter(({ isSure }) => !isSure).map(row => row.id)
    return rows.length - unsure.length + this.viewsOf(unsure).filter(isRenewable).length
  }

  view(id: number): PrescriptionView | undefined {
    return this.viewsOf([id])[0]
  }

  /**
   * The rows come in no set order, which does for one view or for counting.
   */
  private viewsOf(ids: number[]): PrescriptionView[] {
    const isAsked = sql`${PrescriptionsTable.id} ${amongIds(ids)}`
    return this.toViews(this.db.select().from(PrescriptionsTable).where(isAsked).all())
  }

  /** In the order in which they were served, those whose sale was cancelled too. */
  renewalsOf(id: number): PrescriptionView[] {
    const { parentId } = PrescriptionsTable
    const isRenewal = eq(parentId, id)
    return this.toViews(
      this.db.select().from(PrescriptionsTable).where(isRenewal).orderBy(asc(PrescriptionsTable.id)).all(),
    )
  }

  /** In their order. */
  private toViews(prescriptions: Prescription[]): PrescriptionView[] {
    // Each table is read once for the whole batch and matched through maps, so a long register
    // does not cost a set of queries per prescription.
    const ids = prescriptions.map(({ id }) => id)
    const saleIds = prescriptions.flatMap(({ saleId }) => saleId ?? [])
    const items = groupBy(this.itemsOf(ids), item => item.prescriptionId)
    // Lots are read by sale but handed out by sale line, so an item shows its own and not those of
    // its neighbours.
    const lots = groupBy(this.lotsSoldIn(saleIds), lot => lot.saleItemId)
    const sales = new Map(this.sales(saleIds).map(sale => [sale.id, sale]))
    const renewals = groupBy(this.standingRenewals(ids), renewal => renewal.parentId)
    const names = userNames(this.db)
    return prescriptions.map(prescription => {
      const { id, saleId, userId, validatedBy } = prescription
      const served = renewals.get(id) ?? []
      // An item's count may be a fraction, as when half of what was prescribed was renewed.
      const dispensed = withTimesRenewed(items.get(id) ?? [], served, prescription.renewals)
      // An item or prescription without a sale looks under 0, where no id is expected, and gets no
      // lots or a null sale. The validator is named only when it is someone other than the seller.
      // `renewalsServed` follows the item renewed most, rounded up: 0.5 and 1.5 give 2. With no
      // items, the times of the renewals are added up. `lastServedAt` takes the last renewal in
      // the list, which relies on `standingRenewals` sorting by id.
      return {
        prescription,
        items: dispensed.map(item => ({ ...item, lots: lots.get(item.saleItemId ?? 0) ?? [] })),
        sale: sales.get(saleId ?? 0) ?? null,
        servedByName: names.get(userId) ?? null,
        validatorName: validatedBy === userId ? null : (names.get(validatedBy) ?? null),
        renewalsServed:
          dispensed.length > 0
            ? Math.ceil(Math.max(...dispensed.map(item => item.timesRenewed)))
            : sum(served.map(({ times }) => times)),
        lastServedAt: served.findLast(({ times }) => times > 0)?.createdAt ?? prescription.createdAt,
      }
    })
  }

  private itemsOf(ids: number[]) {
    // Name and list are as recorded, while `dci`, `dosage` and `form` are those the medicine has
    // now. The left joins keep an item whose medicine or box is not found. `timesOf` gets the
    // item's column because the prescriptions themselves are not in this query.
    const { prescriptionId, productId, id } = PrescriptionItemsTable
    return this.db
      .select({
        ...getTableColumns(PrescriptionItemsTable),
        dci: MedicinesTable.dci,
        dosage: MedicinesTable.dosage,
        form: MedicinesTable.form,
        returnedQuantity,
        mistakenQuantity,
        boxId,
        unitsInBox,
        timesAtOnce: timesOf(prescriptionId),
      })
      .from(PrescriptionItemsTable)
      .leftJoin(MedicinesTable, eq(MedicinesTable.productId, productId))
      .leftJoin(sql`${outermostBoxes} boxes`, sql`boxes.product_id = ${productId}`)
      .where(sql`${prescriptionId} ${amongIds(ids)}`)
      .orderBy(asc(id))
      .all()
  }

  private lotsSoldIn(saleIds: number[]) {
    const { id, saleId, saleItemId, batchNumber, expiryDate } = SaleItemBatchesTable
    return this.db
      .select({ saleItemId, batchNumber, expiryDate })
      .from(SaleItemBatchesTable)
      .where(sql`${saleId} ${amongIds(saleIds)}`)
      .orderBy(asc(id))
      .all()
  }

  private sales(ids: number[]) {
    const { id, reference, status } = SalesTable
    return this.db
      .select({ id, reference, status })
      .from(SalesTable)
      .where(sql`${id} ${amongIds(ids)}`)
      .all()
  }

  /** Renewals whose sale still stands, with what was kept of them. */
  private standingRenewals(ids: number[]) {
    // The inner join leaves out renewals that are cancelled or have no sale, and `wasKept` those
    // brought back whole. A renewal brought back in part stays, with its items reduced by
    // `keptItems`.
    const { id, parentId, saleId, createdAt } = PrescriptionsTable
    const rows = this.db
      .select({ id, parentId, createdAt, times: timesAtOnce })
      .from(PrescriptionsTable)
      .innerJoin(SalesTable, and(eq(SalesTable.id, saleId), eq(SalesTable.status, 'completed')))
      .where(and(sql`${parentId} ${amongIds(ids)}`, wasKept))
      .orderBy(asc(id))
      .all()
    const items = groupBy(this.itemsOf(rows.map(row => row.id)), item => item.prescriptionId)
    return rows.map(row => ({ ...row, items: keptItems(items.get(row.id) ?? []) }))
  }

  /** The renewable one that is this paper, and names one of these medicines. */
  typedBefore(
    { patientName, prescriberName, prescribedOn }: Paper,
    productIds: number[],
  ): PrescriptionView | undefined {
    // The query narrows by day and to prescriptions that are no renewals themselves; names are
    // compared afterwards. A paper is not served before the day it was written, which gives the
    // bound on `createdAt`. How many renewals are left is not looked at here.
    const { parentId, renewals, prescribedOn: writtenOn, createdAt, id } = PrescriptionsTable
    const day = startOfDay(prescribedOn)
    const isOfDay = and(
      gte(createdAt, day),
      between(writtenOn, day, lastSecondOf(day)),
      gt(renewals, 0),
      isNull(parentId),
    )
    // Folding makes "lamine AKA" and "Lamine Aka" the same. A prescription without a prescriber is
    // compared as an empty name.
    const names = [patientName, prescriberName].map(foldSearchText).join()
    // Newest first, so that `find` below stops at the latest one that fits.
    const alike = this.db.select().from(PrescriptionsTable).where(isOfDay).orderBy(desc(id)).all()
    const same = alike.filter(one => [one.patientName, one.prescriberName ?? ''].map(foldSearchText).join() === names)
    const medicines = this.medicines.medicinesAmong(productIds)
    return this.toViews(same).find(
      view =>
        !isCancelled(view) && medicines.some(medicine => servedFor(medicine, prescribedItems(view.items)).length > 0),
    )
  }

  /** Those of the last prescriptions, each as the newest names them. */
  knownPrescribers(): Prescriber[] {
    const { id, prescriberName, prescriberInfo } = PrescriptionsTable
    // The limit counts prescriptions, not prescribers: 200 from the same one give a single name.
    const rows = this.db
      .select({ name: prescriberName, info: prescriberInfo })
      .from(PrescriptionsTable)
      .where(isNotNull(prescriberName))
      .orderBy(desc(id))
      .limit(200)
      .all() as Prescriber[]
    const byName = new Map<string, Prescriber>()
    for (const prescriber of rows) {
      const name = foldSearchText(prescriber.name)
      // Rows come newest first, so the first spelling met is the one to keep. The map keeps that
      // order, which puts the prescriber named last on top.
      if (!byName.has(name)) byName.set(name, prescriber)
    }
    return [...byName.values()]
  }
}

/**
 * Takes the column as a parameter because some queries hold the prescription's own id and others
 * only that of an item.
 */
const timesOf = (id: SQLWrapper) =>
  sql<number>`ifnull((select times from ${RenewalTimesTable} where ${RenewalTimesTable.prescriptionId} = ${id}), 1)`
const timesAtOnce = timesOf(PrescriptionsTable.id)

/** What an item comes out of; itself when that is none. */
const boxId = sql<number>`ifnull(box_id, ${PrescriptionItemsTable.productId})`
/**
 * `box_id` and `units` come from `outermostBoxes`, so a query that uses either has to join it. A
 * product that is in no box has nulls there and counts as one unit of itself.
 */
const unitsInBox = sql<number>`ifnull(units, 1)`

/**
 * Ends inside its `where`, so that a condition can be added with `and`. The outer query must read
 * the prescriptions.
 */
const items = sql`from ${PrescriptionItemsTable} where ${PrescriptionItemsTable.prescriptionId} = ${PrescriptionsTable.id}`
const holdsNarcotic = sql`exists (select 1 ${items} and ${PrescriptionItemsTable.prescriptionList} = 'narcotic')`

/**
 * An item of which nothing was returned sums to null, read as 0. Rounding to three decimals keeps
 * fractions of a unit from leaving a tiny rest that would pass for something kept.
 */
const broughtBack = (isCounted: SQL) => sql<number>`ifnull((
  select round(sum(${ReturnItemsTable.quantity}), 3) from ${ReturnItemsTable}
  where ${ReturnItemsTable.saleItemId} = ${PrescriptionItemsTable.saleItemId} and ${isCounted}), 0)`
const returnedQuantity = broughtBack(sql`true`)
/**
 * What went back into stock counts as not prescribed after all; a bad box was prescribed all the
 * same. If 2 are sold and both come back unfit for stock, 2 are returned and 0 are mistaken.
 */
const mistakenQuantity = broughtBack(eq(ReturnItemsTable.restockItem, true))

/** Whether more was served. */
const hasMoreThan = (broughtBack: SQL) =>
  sql`ifnull((select round(sum(${PrescriptionItemsTable.quantity} - ${broughtBack}), 3) ${items}), 1) > 0`
/**
 * 2 served and 2 returned leave 0, so nothing was kept. A prescription without items sums to null,
 * which is read as 1 and counts as kept.
 */
const wasKept = hasMoreThan(returnedQuantity)

/** Leaves out most of what `isFoundBy` would, before it is read. */
function roughly({ filter, query }: RegisterSearch): SQL | undefined {
  const { number, patientName, prescriberName, saleId, exempted, renewals } = PrescriptionsTable
  // `concat_ws` skips nulls, so a missing prescriber or sale does not blank out the whole text.
  const text = sql`concat_ws(' ', ${number}, ${patientName}, ${prescriberName},
    (select ${SalesTable.reference} from ${SalesTable} where ${SalesTable.id} = ${saleId}),
    (select group_concat(${PrescriptionItemsTable.productName}, ' ') ${items}))`
  // `renewable` asks only whether renewals were allowed at all; whether one is left is for
  // `isFoundBy` to decide.
  const kinds: Record<RegisterFilter, SQL | undefined> = {
    all: undefined,
    renewable: gt(renewals, 0),
    exempted: eq(exempted, true),
    narcotic: holdsNarcotic,
  }
  // Every word has to be found, in any order and in any of the fields: "yao AISSA" makes two
  // conditions. With no words and the filter `all` there is no condition at all.
  return and(kinds[filter], ...searchWords(query).map(word => sql`${text} glob ${globPattern(word)}`))
}
