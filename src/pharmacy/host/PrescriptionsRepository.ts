import { and, asc, count, desc, eq, gt, gte, isNotNull, lt, type SQL, sql } from 'drizzle-orm'
import { userNames } from '../../auth/host/userNames'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { prescriptionListFromName } from '../../catalog/PrescriptionList'
import { foldSearchText, globPattern, searchWords } from '../../common/foldSearchText'
import { formatCount, formatDocumentNumber } from '../../common/format'
import { groupBy } from '../../common/groupBy'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { freeReference } from '../../data/db/freeReference'
import { portion } from '../../data/db/portions'
import {
  MedicinesTable,
  type Prescription,
  type PrescriptionItem,
  PrescriptionItemsTable,
  PrescriptionsTable,
  ReturnItemsTable,
  type Sale,
  SaleItemBatchesTable,
  SaleItemsTable,
  SalesTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { normalizeMolecule } from '../medicineEquivalence'
import type { Period } from '../Period'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { type PrescriptionView, renewalNote } from '../PrescriptionView'
import { isFoundBy, periodRange, type RegisterFilter, type RegisterSearch } from '../RegisterSearch'
import type { Schedules } from '../Schedules'

export interface Prescriber {
  name: string
  info: string | null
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
    return new Map(lists.filter(([, list]) => list !== 'none'))
  }

  /** Whether a medicine is one of those that a prescription was served with, or has the molecule of one. */
  medicinesOn(id: number): (productId: number) => boolean {
    const served = new Set(this.itemsOf([id]).map(({ productId }) => productId))
    const moleculesOf = (productIds: number[]) =>
      this.medicines.medicinesAmong(productIds).map(({ dci }) => normalizeMolecule(dci))
    const molecules = new Set(moleculesOf([...served]).filter(Boolean))
    return productId => served.has(productId) || moleculesOf([productId]).some(molecule => molecules.has(molecule))
  }

  /** Writes down what a sale has dispensed, each of its listed lines. */
  recordForSale(draft: PrescriptionDraft, sale: Sale, validatedBy: number | null): Prescription {
    const { patientName, prescribedOn, exempted, parentId } = draft
    const id = this.db.insert(PrescriptionsTable, {
      number: this.nextNumber(),
      saleId: sale.id,
      customerId: sale.customerId,
      patientName: patientName.trim(),
      prescriberName: trimmedOrNull(draft.prescriberName),
      prescriberInfo: trimmedOrNull(draft.prescriberInfo),
      notes: this.withRank(trimmedOrNull(draft.notes), parentId),
      prescribedOn,
      exempted,
      userId: sale.userId,
      validatedBy,
      renewals: parentId === null ? draft.renewals : 0,
      parentId,
    })
    this.recordItems(id, sale.id)
    return this.prescriptionById(id)!
  }

  /** Another renewal may have been served since the remark was filled in. */
  private withRank(notes: string | null, parentId: number | null): string | null {
    const renewed = parentId === null ? undefined : this.view(parentId)
    if (!notes || !renewed) return notes
    const { renewalsServed, prescription } = renewed
    return notes.replace(/^Renouvellement \d+\/\d+/, renewalNote(renewalsServed + 1, prescription.renewals))
  }

  private recordItems(prescriptionId: number, saleId: number): void {
    const { id, productId, productName, quantity } = SaleItemsTable
    const lines = this.db
      .select({ saleItemId: id, productId, productName, quantity, list: MedicinesTable.prescriptionList })
      .from(SaleItemsTable)
      .innerJoin(MedicinesTable, eq(MedicinesTable.productId, productId))
      .where(eq(SaleItemsTable.saleId, saleId))
      .orderBy(asc(id))
      .all()
    for (const { list, ...line } of lines) {
      const prescriptionList = prescriptionListFromName(list)
      if (prescriptionList !== 'none') {
        this.db.insert(PrescriptionItemsTable, { ...line, prescriptionId, prescriptionList })
      }
    }
  }

  /** One more than the greatest of the day. */
  private nextNumber(): string {
    const { number } = PrescriptionsTable
    const today = (sequence: number) => formatDocumentNumber('ORD', new Date(), sequence)
    const prefix = today(0).slice(0, -4)
    const greatest = this.db
      .select({ number })
      .from(PrescriptionsTable)
      .where(and(gte(number, prefix), lt(number, `${prefix}:`)))
      .orderBy(desc(number))
      .limit(1)
      .get()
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
    const found = this.lastFound(search, mostPrinted + 1)
    if (found.length <= mostPrinted) return found
    throw new Refused(`Plus de ${formatCount(mostPrinted)} ordonnances : choisissez une période plus courte.`)
  }

  /** So many of those that a search finds, newest first. */
  lastFound(search: RegisterSearch, most: number): PrescriptionView[] {
    const period = periodRange(search.period)
    const narrowing = roughly(search)
    const found: PrescriptionView[] = []
    let before: SQL | undefined
    for (;;) {
      const views = this.register(period, portion, and(before, narrowing))
      found.push(...views.filter(isFoundBy(search)))
      if (views.length < portion || found.length >= most) return found.slice(0, most)
      before = lt(PrescriptionsTable.id, views.at(-1)!.prescription.id)
    }
  }

  /** How many `isRenewable` holds for. */
  countRenewable(): number {
    const { id, saleId, parentId, renewals } = PrescriptionsTable
    const saleIs = (status: Sale['status']) =>
      sql`exists (select 1 from ${SalesTable} where ${SalesTable.id} = ${saleId} and ${SalesTable.status} = ${status})`
    return this.db.get<{ count: number }>(sql`
      with served as (
        select ${parentId} as parent, count(*) as times from ${PrescriptionsTable}
        where ${parentId} is not null and ${saleIs('completed')} and ${wasKept} group by ${parentId}
      )
      select count(*) as count from ${PrescriptionsTable} left join served on parent = ${id}
      where ${renewals} > ifnull(times, 0) and not ${saleIs('cancelled')} and not ${holdsNarcotic} and ${wasKept}`)!
      .count
  }

  view(id: number): PrescriptionView | undefined {
    const prescription = this.prescriptionById(id)
    return prescription && this.toViews([prescription])[0]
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
    const ids = prescriptions.map(({ id }) => id)
    const saleIds = prescriptions.flatMap(({ saleId }) => saleId ?? [])
    const items = groupBy(this.itemsOf(ids), item => item.prescriptionId)
    const lots = groupBy(this.lotsSoldIn(saleIds), lot => lot.saleItemId)
    const sales = new Map(this.sales(saleIds).map(sale => [sale.id, sale]))
    const renewalsServed = this.renewalsServed(ids)
    const returned = this.returnedOf([...items.values()].flat())
    const names = userNames(this.db)
    return prescriptions.map(prescription => {
      const { id, saleId, userId, validatedBy } = prescription
      return {
        prescription,
        items: (items.get(id) ?? []).map(item => ({
          ...item,
          lots: lots.get(item.saleItemId ?? 0) ?? [],
          returnedQuantity: returned.get(item.saleItemId ?? 0) ?? 0,
        })),
        sale: sales.get(saleId ?? 0) ?? null,
        servedByName: names.get(userId) ?? null,
        validatorName: validatedBy === userId ? null : (names.get(validatedBy) ?? null),
        renewalsServed: renewalsServed.get(id) ?? 0,
      }
    })
  }

  private itemsOf(ids: number[]): PrescriptionItem[] {
    const { prescriptionId, id } = PrescriptionItemsTable
    const isTheirs = sql`${prescriptionId} ${amongIds(ids)}`
    return this.db.select().from(PrescriptionItemsTable).where(isTheirs).orderBy(asc(id)).all()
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

  /** By line of the sale, how much of it was brought back. */
  private returnedOf(items: PrescriptionItem[]): Map<number, number> {
    const { saleItemId, quantity } = ReturnItemsTable
    const rows = this.db
      .select({ saleItemId, returned: sql<number>`round(sum(${quantity}), 3)` })
      .from(ReturnItemsTable)
      .where(sql`${saleItemId} ${amongIds(items.flatMap(item => item.saleItemId ?? []))}`)
      .groupBy(saleItemId)
      .all()
    return new Map(rows.map(row => [row.saleItemId, row.returned]))
  }

  private sales(ids: number[]) {
    const { id, reference, status } = SalesTable
    return this.db
      .select({ id, reference, status })
      .from(SalesTable)
      .where(sql`${id} ${amongIds(ids)}`)
      .all()
  }

  private renewalsServed(ids: number[]): Map<number, number> {
    const { parentId, saleId } = PrescriptionsTable
    const rows = this.db
      .select({ parentId, served: count() })
      .from(PrescriptionsTable)
      .innerJoin(SalesTable, and(eq(SalesTable.id, saleId), eq(SalesTable.status, 'completed')))
      .where(and(sql`${parentId} ${amongIds(ids)}`, wasKept))
      .groupBy(parentId)
      .all()
    return new Map(rows.map(row => [row.parentId as number, row.served]))
  }

  /** Those of the last prescriptions, each as the newest names them. */
  knownPrescribers(): Prescriber[] {
    const { id, prescriberName, prescriberInfo } = PrescriptionsTable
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
      if (!byName.has(name)) byName.set(name, prescriber)
    }
    return [...byName.values()]
  }
}

const items = sql`from ${PrescriptionItemsTable} where ${PrescriptionItemsTable.prescriptionId} = ${PrescriptionsTable.id}`
const holdsNarcotic = sql`exists (select 1 ${items} and ${PrescriptionItemsTable.prescriptionList} = 'narcotic')`

/** Not all that was served has been brought back. */
const wasKept = sql`ifnull((
  select round(sum(${PrescriptionItemsTable.quantity} - ifnull((
    select sum(${ReturnItemsTable.quantity}) from ${ReturnItemsTable}
    where ${ReturnItemsTable.saleItemId} = ${PrescriptionItemsTable.saleItemId}), 0)), 3)
  ${items}), 1) > 0`

/** Leaves out most of what `isFoundBy` would, before it is read. */
function roughly({ filter, query }: RegisterSearch): SQL | undefined {
  const { number, patientName, prescriberName, saleId, exempted, renewals } = PrescriptionsTable
  const text = sql`concat_ws(' ', ${number}, ${patientName}, ${prescriberName},
    (select ${SalesTable.reference} from ${SalesTable} where ${SalesTable.id} = ${saleId}),
    (select group_concat(${PrescriptionItemsTable.productName}, ' ') ${items}))`
  const kinds: Record<RegisterFilter, SQL | undefined> = {
    all: undefined,
    renewable: gt(renewals, 0),
    exempted: eq(exempted, true),
    narcotic: holdsNarcotic,
  }
  return and(kinds[filter], ...searchWords(query).map(word => sql`${text} glob ${globPattern(word)}`))
}
