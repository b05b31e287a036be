import type { Background } from '../../app/host/Background'
import { quantitiesByProduct } from '../../cart/Cart'
import { CatalogueReader } from '../../catalog/host/CatalogueReader'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { LotService } from '../../stock/host/LotService'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import type { PrescriptionView } from '../PrescriptionView'
import { mostShown, periodRange, type RegisterPeriod, type RegisterSearch } from '../RegisterSearch'
import { type Prescriber, PrescriptionsRepository } from './PrescriptionsRepository'

/** What serving a prescription once more puts into an empty cart. */
export interface Renewal {
  items: { bundle: ProductBundle; quantity: number }[]
  /** The names of what can't be served now. */
  unavailable: string[]
  customer: { id: number; name: string } | null
  draft: PrescriptionDraft
}

/** The prescriptions served, for the till and for the register. */
export class PrescriptionCalls {
  private readonly prescriptions: PrescriptionsRepository
  private readonly catalogue: CatalogueReader
  private readonly customers: CustomersRepository
  private readonly lots: LotService

  constructor(
    db: AppDatabase,
    private readonly background: Background,
    private readonly documents: PdfDocuments,
    private readonly shop: ShopIdentity,
  ) {
    this.prescriptions = new PrescriptionsRepository(db)
    this.catalogue = new CatalogueReader(db)
    this.customers = new CustomersRepository(db)
    this.lots = new LotService(db)
  }

  knownPrescribers(): Prescriber[] {
    return this.prescriptions.knownPrescribers()
  }

  /** The last ones of the period; all of them are printed. */
  register(period: RegisterPeriod): PrescriptionView[] {
    return this.prescriptions.register(periodRange(period), mostShown)
  }

  async print(search: RegisterSearch): Promise<PdfDocument> {
    const bytes = await this.background.run.drawPrescriptionsRegister(search, this.shop.loadDocumentHeader())
    return this.documents.keep(bytes, 'Ordonnancier')
  }

  find(id: number): PrescriptionView | null {
    return this.prescriptions.view(id) ?? null
  }

  renewalsOf(id: number): PrescriptionView[] {
    return this.prescriptions.renewalsOf(id)
  }

  renewal(id: number): Renewal {
    const view = this.prescriptions.view(id)
    if (!view) throw new Refused('Ordonnance introuvable.')
    const { prescription, renewalsServed } = view
    const items = view.items.map(item => ({ ...item, bundle: this.catalogue.loadProductBundle(item.productId, false) }))
    const expired = this.expiredAmong(view)
    const isAvailable = (item: (typeof items)[number]): item is typeof item & { bundle: ProductBundle } => {
      const { bundle, quantity } = item
      if (!bundle?.product.isActive || bundle.product.isDeleted || expired.has(item.productId)) return false
      return !bundle.product.trackStock || bundle.stockQuantity >= quantity
    }
    const customer = prescription.customerId === null ? undefined : this.customers.findById(prescription.customerId)
    return {
      items: items.filter(isAvailable).map(({ bundle, quantity }) => ({ bundle, quantity })),
      unavailable: items.filter(item => !isAvailable(item)).map(item => item.productName),
      customer: customer ? { id: customer.id, name: customer.name } : null,
      draft: {
        patientName: prescription.patientName,
        prescriberName: prescription.prescriberName,
        prescriberInfo: prescription.prescriberInfo,
        prescribedOn: prescription.prescribedOn,
        exempted: false,
        notes: `Renouvellement ${renewalsServed + 1}/${prescription.renewals}`,
        renewals: 0,
        parentId: id,
      },
    }
  }

  private expiredAmong({ items }: PrescriptionView): Set<number> {
    const issues = this.lots.checkExpiredStock(quantitiesByProduct({ items }))
    return new Set(issues.map(({ productId }) => productId))
  }
}
