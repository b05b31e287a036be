import type { Background } from '../../app/host/Background'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { type PrescriptionView, renewalsLeft } from '../PrescriptionView'
import { mostShown, periodRange, type RegisterPeriod, type RegisterSearch } from '../RegisterSearch'
import { PrescriptionRenewals, type Renewal, type RenewalKind } from './PrescriptionRenewals'
import { type Paper, type Prescriber, PrescriptionsRepository } from './PrescriptionsRepository'

/** The prescriptions served, for the till and for the register. */
export class PrescriptionCalls {
  private readonly prescriptions: PrescriptionsRepository
  private readonly renewals: PrescriptionRenewals

  constructor(
    db: AppDatabase,
    private readonly background: Background,
    private readonly documents: PdfDocuments,
    private readonly shop: ShopIdentity,
  ) {
    this.prescriptions = new PrescriptionsRepository(db)
    this.renewals = new PrescriptionRenewals(db)
  }

  knownPrescribers(): Prescriber[] {
    return this.prescriptions.knownPrescribers()
  }

  /** Typed in once more, the same paper would begin its renewals anew. */
  typedBefore(paper: Paper, productIds: number[]): { number: string; left: number } | null {
    const view = this.prescriptions.typedBefore(paper, productIds)
    return view ? { number: view.prescription.number, left: Math.max(0, renewalsLeft(view)) } : null
  }

  /** The last ones of the period. */
  register(period: RegisterPeriod): PrescriptionView[] {
    return this.prescriptions.register(periodRange(period), mostShown)
  }

  /** Of all periods: most were served before the one that is shown. */
  countRenewable(): number {
    return this.prescriptions.countRenewable()
  }

  /** The last ones that are found, however old. */
  search(search: RegisterSearch): Promise<PrescriptionView[]> {
    return this.background.run.findPrescriptions(search)
  }

  /** All that are found. */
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

  renewal(id: number, kind: RenewalKind): Renewal {
    return this.renewals.renewalOf(id, kind)
  }
}
