/*
 * Builds the ledger of narcotic products from the stock movements and guards the few writes that
 * concern it. One product query decides who is on the register and which stock counts; the cart
 * check, the ledger, destructions and counts all go through it first. A ledger then walks the
 * movements by id with a running balance, while a describer that has read sales, returns,
 * prescriptions and lots beforehand fills in each line. Destructions and counts write no ledger
 * lines of their own, they change the stock through StockRepository.
 */
import { and, asc, eq, isNotNull, isNull, lte, or, sql } from 'drizzle-orm'
import { userNames } from '../../auth/host/userNames'
import { formatQuantity } from '../../common/format'
import { groupBy } from '../../common/groupBy'
import { quantityTolerance, roundTo3Decimals, withoutDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { NarcoticSpansTable } from '../../data/db/ownTables'
import {
  MedicinesTable,
  PrescriptionsTable,
  ProductsTable,
  ReturnsTable,
  SaleItemBatchesTable,
  SalesTable,
  type StockMovement,
  StockMovementsTable,
  StockTable,
  UnitsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { stockMovementLabel } from '../../stock/stockMovementLabel'
import { isGap, type NarcoticLedger, type NarcoticLedgerLine, type NarcoticProduct } from '../NarcoticLedger'
import type { Period } from '../Period'

export interface Destruction {
  productId: number
  /** None: out of the part of the stock that no lot holds. */
  lotId: number | null
  /**
   * Must be above zero, and no more than both the lot (or the untracked part) and the whole stock
   * hold.
   */
  quantity: number
  reason: string
  /**
   * Ends up, trimmed, in the notes of the movement behind the reason; a blank one is refused.
   */
  witness: string
}

export interface NarcoticCount {
  productId: number
  /**
   * Zero is a valid count, an empty cabinet; a negative number or NaN is refused.
   */
  counted: number
  /** Of the register, when the count began. */
  balance: number
  reason: string
}

/** A register outlives the medicine: what has moved is accounted for, also once the product is deleted or no narcotic. */
const isRegistered = or(
  isNotNull(NarcoticSpansTable.lastMovement),
  and(
    eq(MedicinesTable.prescriptionList, 'narcotic'),
    or(
      isNull(ProductsTable.deletedAt),
      sql`exists (select 1 from ${StockMovementsTable} where ${StockMovementsTable.productId} = ${ProductsTable.id})`,
    ),
  ),
)

/**
 * Told in two cases: the product isn't on the register at all, or its span there has ended.
 */
const notRegistered = "Cet article n'est plus au registre des stupéfiants."

/** What the shop must account for, unit by unit. The register is the stock's own journal. */
export class NarcoticsRegister {
  private readonly stock: StockRepository
  private readonly lots: LotService

  constructor(private readonly db: AppDatabase) {
    this.stock = new StockRepository(db)
    this.lots = new LotService(db)
  }

  /** By name, those that are switched off, deleted or off the list too; only some, if their ids are given. */
  products(among?: number[]): NarcoticProduct[] {
    const { productId, dci, dosage, form } = MedicinesTable
    const { id, name, unitId } = ProductsTable
    const { lastMovement, endedAt } = NarcoticSpansTable
    // The stock is the quantity after the span's last movement if there is one, else the stock row
    // without variant, else 0. A product that has such a last movement thus keeps that figure,
    // whatever its stock does later. The joins are left joins because a span alone keeps a product
    // listed, even without a medicine row.
    return this.db
      .select({
        product: { id, name },
        medicine: { dci, dosage, form },
        stock: sql<number>`coalesce(
          (select quantity_after from ${StockMovementsTable} where ${StockMovementsTable.id} = ${lastMovement}),
          (select quantity from ${StockTable} where product_id = ${id} and variant_id is null),
          0
        )`,
        unitSymbol: UnitsTable.symbol,
        endedAt,
        lastMovement,
      })
      .from(ProductsTable)
      .leftJoin(MedicinesTable, eq(productId, id))
      .leftJoin(NarcoticSpansTable, eq(NarcoticSpansTable.productId, id))
      .leftJoin(UnitsTable, eq(UnitsTable.id, unitId))
      .where(and(isRegistered, among && sql`${id} ${amongIds(among)}`))
      .orderBy(asc(name))
      .all()
  }

  /** Ordinary products may be sold below zero, these not: one sentence for each that the stock doesn't cover. */
  checkCart(quantities: Map<number, number>): string[] {
    // Ids that aren't on the register give no row here, so ordinary products in the cart are never
    // limited.
    return this.products([...quantities.keys()]).flatMap(({ product, stock, endedAt }) => {
      const wanted = quantities.get(product.id) as number
      // With 2 in stock, 2.0004 still passes as rounding and 2.001 doesn't. A product whose span
      // has ended is treated like an ordinary one.
      if (endedAt || wanted <= stock + quantityTolerance) return []
      return `« ${product.name} » : ${formatQuantity(stock)} en stock pour ${formatQuantity(wanted)} au panier.`
    })
  }

  /** The whole past is read, even for one year: balances and gaps come from what was before. */
  ledger(productId: number, { from, to }: Period = {}): NarcoticLedger {
    const product = this.registered(productId)
    const { id, productId: ofProduct } = StockMovementsTable
    // Movements after the span's last one are no longer the register's business; without a last
    // movement there is no upper bound.
    const isCovered = product.lastMovement === null ? undefined : lte(id, product.lastMovement)
    const movements = this.db
      .select()
      .from(StockMovementsTable)
      .where(and(eq(ofProduct, productId), isCovered))
      .orderBy(asc(id))
      .all()
    const describe = this.describer(productId, movements)
    const lines: NarcoticLedgerLine[] = []
    // The first movement tells what was there before it. With no movement at all, the stock itself
    // is the opening balance, and the stock gap comes out as 0.
    let openingBalance = movements[0]?.quantityBefore ?? product.stock
    let balance = openingBalance
    for (const movement of movements) {
      const { quantityBefore, quantityAfter, createdAt } = movement
      // A balance of 10 followed by a movement that begins at 8 gives a gap of -2. The first
      // movement has none, since the balance was taken from it.
      const gap = withoutDust(quantityBefore - balance)
      balance = quantityAfter
      // The start is included, the end isn't. Earlier movements only push the opening balance
      // forward, later ones are left out of the lines, but both move the balance, so that the
      // stock gap below is about the latest movement and not the last line shown.
      if (from && createdAt < from) openingBalance = quantityAfter
      else if (!to || createdAt < to) lines.push({ ...describe(movement), gap })
    }
    return { product, lines, openingBalance, stockGap: roundTo3Decimals(product.stock - balance) }
  }

  /** The names of those whose movements don't each begin where the one before ended, the last one's being the stock. */
  unbalancedProducts(): string[] {
    // Each movement's end is compared with the beginning of the next by id; the last is compared
    // with the stock, 0 if there is no stock row. A product without movements yields no row to
    // compare and isn't named. Only those on the narcotic list now are looked at, deleted ones
    // among them.
    const { id, productId, quantityBefore, quantityAfter } = StockMovementsTable
    const products = this.db.all<{ name: string }>(sql`
      select ${ProductsTable.name} as name from ${MedicinesTable}
      join ${ProductsTable} on ${eq(ProductsTable.id, MedicinesTable.productId)}
      left join ${StockTable} on ${eq(StockTable.productId, ProductsTable.id)} and ${StockTable.variantId} is null
      where ${eq(MedicinesTable.prescriptionList, 'narcotic')} and exists (
        select 1 from (
          select ${quantityAfter} - lead(${quantityBefore}, 1, ifnull(${StockTable.quantity}, 0)) over (order by ${id}) as gap
          from ${StockMovementsTable} where ${eq(productId, ProductsTable.id)}
        ) where abs(round(gap, 6)) >= ${quantityTolerance}
      )
      order by ${ProductsTable.name}`)
    return products.map(({ name }) => name)
  }

  private registered(productId: number): NarcoticProduct {
    const product = this.products([productId])[0]
    if (!product) throw new Refused(notRegistered)
    return product
  }

  /**
   * Stricter than registered(): a ledger may still be read after the span has ended, but nothing
   * may be destroyed or counted on it.
   */
  private narcotic(productId: number): NarcoticProduct {
    const product = this.registered(productId)
    if (product.endedAt) throw new Refused(notRegistered)
    return product
  }

  /** Reads what stands behind all of these movements, then tells it of each. */
  private describer(productId: number, movements: StockMovement[]) {
    const returnIds = movements.flatMap(movement => returnIdOf(movement) ?? [])
    const returnRows = this.db
      .select({ id: ReturnsTable.id, reference: ReturnsTable.reference, saleId: ReturnsTable.saleId })
      .from(ReturnsTable)
      .where(sql`${ReturnsTable.id} ${amongIds(returnIds)}`)
      .all()
    const returns = new Map(returnRows.map(row => [row.id, row]))
    // A return only knows its own id, so its sale is found through the return's row. That is why
    // the returns are read before the sales.
    const saleIdBehind = (movement: StockMovement) =>
      saleIdOf(movement) ?? returns.get(returnIdOf(movement) ?? 0)?.saleId
    const saleIds = movements.flatMap(movement => saleIdBehind(movement) ?? [])
    const ticketRows = this.db
      .select({ id: SalesTable.id, reference: SalesTable.reference })
      .from(SalesTable)
      .where(sql`${SalesTable.id} ${amongIds(saleIds)}`)
      .all()
    const prescriptionRows = this.db
      .select()
      .from(PrescriptionsTable)
      .where(sql`${PrescriptionsTable.saleId} ${amongIds(saleIds)}`)
      .orderBy(asc(PrescriptionsTable.id))
      .all()
    const { saleId: ofSale, productId: ofProduct, batchNumber, id: soldLotId } = SaleItemBatchesTable
    // Only lots of this product: the same sale may hold others.
    const soldLotRows = this.db
      .select({ saleId: ofSale, batchNumber })
      .from(SaleItemBatchesTable)
      .where(and(sql`${ofSale} ${amongIds(saleIds)}`, eq(ofProduct, productId)))
      .orderBy(asc(soldLotId))
      .all()

    const tickets = new Map(ticketRows.map(sale => [sale.id, sale.reference]))
    // Rows come in ascending id, and a Map keeps the last value set, so of several prescriptions
    // for one sale the latest wins.
    const prescriptions = new Map(prescriptionRows.map(prescription => [prescription.saleId, prescription]))
    const soldLots = groupBy(soldLotRows, lot => lot.saleId)
    const lots = new Map(this.lots.lotsOf(productId, true).map(lot => [lot.id, lot.batchNumber]))
    const users = userNames(this.db)

    return (movement: StockMovement): Omit<NarcoticLedgerLine, 'gap'> => {
      const { id, type, quantity, quantityAfter, notes, createdAt, reference, userId } = movement
      // 0 stands for "no sale" and finds nothing in the maps below.
      const saleId = saleIdBehind(movement) ?? 0
      const returned = returns.get(returnIdOf(movement) ?? 0)
      const prescription = prescriptions.get(saleId)
      // Behind a sale or a known return stand the lots sold with that sale, all of them on each of
      // its movements. Other movements name at most one lot, by a reference such as "lot:12".
      const lotNumbers = saleId
        ? soldLots.get(saleId)?.map(lot => lot.batchNumber)
        : [lots.get(idAfter('lot:', reference) ?? 0)]
      return {
        movement: { id, type, quantity, quantityAfter, notes, createdAt },
        label: stockMovementLabel(movement),
        patientName: prescription?.patientName ?? null,
        prescriber: prescription?.exempted ? 'sans ordonnance' : (prescription?.prescriberName ?? null),
        prescriptionNumber: prescription?.number ?? null,
        reference:
          [returned?.reference, tickets.get(saleId) ?? documentOf(movement)].filter(Boolean).join(' · ') || null,
        lots: lotNumbers?.filter(Boolean).join(', ') || null,
        userName: users.get(userId) ?? null,
      }
    }
  }

  /** Goods that were thrown away before a witness. What is written here can't be taken back. */
  destroy({ productId, lotId, quantity, reason, witness }: Destruction, userId: number): void {
    // Written as a negation so that NaN is refused too.
    if (!(quantity > 0)) throw new Refused('Quantité invalide.')
    refuseWithoutReason(reason)
    if (!witness.trim()) throw new Refused('Indiquez le nom du témoin.')
    this.narcotic(productId)
    const lot = lotId === null ? undefined : this.lots.findLot(lotId)
    // A lot that isn't found leaves undefined here, so a missing lot and one of another product
    // are refused alike.
    if (lotId !== null && lot?.productId !== productId) throw new Refused("Ce lot n'existe plus.")
    const available = lot ? lot.quantity : this.lots.untrackedQuantity(productId)
    // A lot of 5 in a stock of 3 allows 3. A stock below zero allows nothing rather than a
    // negative amount.
    const most = Math.max(0, Math.min(available, this.stock.stockQuantityOf(productId)))
    if (quantity > most + quantityTolerance) {
      throw new Refused(`Il n'y a que ${formatQuantity(most)} à détruire${lot ? ' dans ce lot' : ''}.`)
    }
    this.stock.removeStock({
      productId,
      userId,
      quantity,
      type: 'destruction',
      notes: `${reason.trim()} · témoin : ${witness.trim()}`,
      reference: lot ? `lot:${lot.id}` : null,
    })
    // The lot is lowered apart from the stock; without a lot, only the stock falls.
    if (lot) this.lots.setLotQuantity(lot, roundTo3Decimals(lot.quantity - quantity))
  }

  /** Sets the stock to what lies in the cabinet; lots stay as they are. What was sold meanwhile would be swallowed. */
  recordCount({ productId, counted, balance, reason }: NarcoticCount, userId: number): void {
    if (!(counted >= 0)) throw new Refused('Quantité invalide.')
    refuseWithoutReason(reason)
    const { stock } = this.narcotic(productId)
    // If 10 were there when the count began and 2 were sold meanwhile, the stock is 8. Setting it
    // to a count of 10 would put back what was sold, so the count is refused.
    if (isGap(stock - balance)) {
      const [before, now] = [balance, stock].map(formatQuantity)
      throw new Refused(`Le solde est passé de ${before} à ${now} pendant le comptage : comptez à nouveau.`)
    }
    this.stock.setStockTo(productId, userId, counted, `Comptage : ${reason.trim()}`)
  }
}

function refuseWithoutReason(reason: string): void {
  if (!reason.trim()) throw new Refused('Indiquez le motif.')
}

type Origin = Pick<StockMovement, 'type' | 'reference'>

const saleIdOf = ({ type, reference }: Origin) => (type === 'sale' ? idAfter('sale:', reference) : undefined)
const returnIdOf = ({ type, reference }: Origin) => (type === 'return' ? idAfter('return:', reference) : undefined)

/**
 * "sale:12" after the prefix "sale:" gives 12; another prefix, no reference, or anything but
 * digits behind the prefix gives undefined.
 */
function idAfter(prefix: string, reference: string | null): number | undefined {
  const id = reference?.startsWith(prefix) ? reference.slice(prefix.length) : ''
  return /^\d+$/.test(id) ? Number(id) : undefined
}

/** Deliveries, and cancelled sales, are written down under the number of their paper. */
function documentOf({ type, reference }: Origin): string | null {
  // A colon marks a reference to a row, as in "return:7", which is looked up elsewhere; only one
  // without it is shown as it stands.
  return type === 'purchase' || (type === 'return' && !reference?.includes(':')) ? reference : null
}
