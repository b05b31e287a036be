import { quantitiesByProduct } from '../../cart/Cart'
import { CatalogueReader } from '../../catalog/host/CatalogueReader'
import { PackService } from '../../catalog/host/PackService'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { sum } from '../../common/amounts'
import { formatDate } from '../../common/format'
import { roundTo3Decimals } from '../../common/quantities'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Prescription } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { type DispensedItem, type PrescriptionView, prescribedItems, renewalNote } from '../PrescriptionView'
import { DutyPeriodsRepository } from './DutyPeriodsRepository'
import { PrescriptionsRepository } from './PrescriptionsRepository'

/** What serving a prescription once more puts into an empty cart. */
export interface Renewal {
  items: { bundle: ProductBundle; quantity: number }[]
  /** The names of what can't be served now. */
  unavailable: string[]
  /** The first of these that something else can be served for. */
  short?: { bundle: ProductBundle; quantity: number }
  customer: { id: number; name: string } | null
  draft: PrescriptionDraft
}

/** The next one, what the last one went without, or what was left of the last time, which the till doesn't know. */
export type RenewalKind = 'next' | 'missing' | 'rest'

export class PrescriptionRenewals {
  private readonly prescriptions: PrescriptionsRepository
  private readonly catalogue: CatalogueReader
  private readonly packs: PackService
  private readonly customers: CustomersRepository
  private readonly lots: LotService
  private readonly duty: DutyPeriodsRepository

  constructor(db: AppDatabase) {
    this.prescriptions = new PrescriptionsRepository(db)
    this.catalogue = new CatalogueReader(db)
    this.packs = new PackService(db)
    this.customers = new CustomersRepository(db)
    this.lots = new LotService(db)
    this.duty = new DutyPeriodsRepository(db)
  }

  renewalOf(prescriptionId: number, kind: RenewalKind = 'next'): Renewal {
    const view = this.prescriptions.view(prescriptionId)
    if (!view) throw new Refused('Ordonnance introuvable.')
    const { customerId } = view.prescription
    const customer = customerId === null ? undefined : this.customers.findById(customerId)
    const left =
      kind === 'rest'
        ? prescribedItems(view.items)
        : this.itemsLeft(view, kind === 'missing' ? view.renewalsServed : view.prescription.renewals)
    const { items, unavailable, short } = this.whatIsThere(left)
    return {
      items: this.withDutyFee(items),
      unavailable,
      short,
      customer: customer ? { id: customer.id, name: customer.name } : null,
      draft: { ...renewalDraft(view.prescription, left), ...(kind === 'rest' && restOf(view)) },
    }
  }

  /** Up to so many renewals: of a medicine that one of them has served in part, perhaps only the rest. */
  private itemsLeft(view: PrescriptionView, renewals: number): DispensedItem[] {
    return prescribedItems(view.items)
      .filter(item => item.timesRenewed < renewals)
      .flatMap(item => this.partOf(item, Math.min(1, renewals - item.timesRenewed)).map(part => ({ ...item, ...part })))
  }

  private partOf({ productId, quantity }: DispensedItem, part: number) {
    const left = quantity * part
    if (!Number.isInteger(quantity)) return [{ quantity: roundTo3Decimals(left) }]
    const boxes = Math.floor(left + 0.001)
    const rest = left - boxes
    const opened = isWhole(rest) ? [] : [this.inWholeUnits(productId, rest) ?? { quantity: 1 }]
    return boxes > 0 ? [{ quantity: boxes }, ...opened] : opened
  }

  /** Half a box as its strips, three quarters of it as the tablets of these, if they are sold. */
  private inWholeUnits(productId: number, quantity: number): { productId: number; quantity: number } | undefined {
    if (isWhole(quantity)) return { productId, quantity: Math.round(quantity) }
    for (const unit of this.packs.packsOfProduct(productId)) {
      const inUnits = this.inWholeUnits(unit.productId, quantity * unit.factor)
      if (inUnits) return inUnits
    }
  }

  private whatIsThere(dispensed: DispensedItem[]): Pick<Renewal, 'items' | 'unavailable' | 'short'> {
    const issues = this.lots.checkExpiredStock(quantitiesByProduct({ items: dispensed }))
    const expired = new Set(issues.map(({ productId }) => productId))
    const items: Renewal['items'] = []
    const unavailable: string[] = []
    let short: Renewal['short']
    for (const { productId, productName, quantity } of dispensed) {
      const bundle = this.catalogue.loadProductBundle(productId, false)
      const boxes =
        bundle && !expired.has(productId) ? Math.min(quantity, servable(bundle) - takenOf(items, productId)) : 0
      if (bundle && boxes > 0) items.push({ bundle, quantity: boxes })
      const missing = bundle ? this.fillWithUnits(items, productId, quantity - Math.max(0, boxes)) : quantity
      if (missing < 0.001) continue
      unavailable.push(productName)
      if (bundle) short ??= { bundle, quantity: Math.ceil(missing) }
    }
    return { items, unavailable, short }
  }

  /** Of the last box, strips may be left on the shelf. Answers what is still missing of the boxes. */
  private fillWithUnits(items: Renewal['items'], productId: number, missing: number): number {
    let left = missing
    for (const { productId: unitId, factor } of left > 0 ? this.packs.packsOfProduct(productId) : []) {
      const bundle = this.catalogue.loadProductBundle(unitId, false)
      const isSold = bundle?.product.isActive && !bundle.product.isDeleted
      const loose = (bundle?.stockQuantity ?? 0) - takenOf(items, unitId)
      const quantity = Math.floor(Math.min(loose, left * factor + 0.001))
      if (!isSold || quantity <= 0 || this.lots.checkExpiredStock(new Map([[unitId, quantity]])).length > 0) continue
      items.push({ bundle, quantity })
      left -= quantity / factor
    }
    return left
  }

  /** Beside the first article, as in any sale. */
  private withDutyFee(items: Renewal['items']): Renewal['items'] {
    const fee = items.length > 0 ? this.duty.feeArticle() : undefined
    return fee ? items.toSpliced(1, 0, { bundle: fee, quantity: 1 }) : items
  }
}

const takenOf = (items: Renewal['items'], productId: number) =>
  sum(items.map(({ bundle, quantity }) => (bundle.product.id === productId ? quantity : 0)))

/** Two thirds of a box were rounded. */
const isWhole = (units: number) => Math.abs(units - Math.round(units)) < 0.001

/** As the till sells it: out of the boxes too. One of two boxes is served, and the other one is still to be had. */
function servable({ product, stockQuantity, openableUnits }: ProductBundle): number {
  if (!product.isActive || product.isDeleted) return 0
  return product.trackStock ? stockQuantity + openableUnits : Number.POSITIVE_INFINITY
}

const restOf = ({ lastServedAt }: PrescriptionView): Partial<PrescriptionDraft> => ({
  notes: `Reste de la délivrance du ${formatDate(lastServedAt)}`,
  renewed: { times: 0, most: 0 },
})

function renewalDraft(prescription: Prescription, items: DispensedItem[]): PrescriptionDraft {
  const { id, patientName, prescriberName, prescriberInfo, prescribedOn } = prescription
  return {
    patientName,
    prescriberName,
    prescriberInfo,
    prescribedOn,
    exempted: false,
    notes: renewalNote(items, prescription),
    renewals: 0,
    parentId: id,
  }
}
