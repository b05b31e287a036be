/*
 * Takes the calls about the narcotics register and decides where each one runs. Listing products,
 * destroying and counting go straight to the register on the database given here, while ledgers
 * and the printed register are handed to the background and come back as promises. What is written
 * carries the current user.
 */
import type { Background } from '../../app/host/Background'
import { currentUserId } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PdfDocument, PdfDocuments } from '../../printing/host/PdfDocuments'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { NarcoticLedger, NarcoticProduct } from '../NarcoticLedger'
import type { Period } from '../Period'
import { type Destruction, type NarcoticCount, NarcoticsRegister } from './NarcoticsRegister'

/** The narcotics register. Years of movements are read, and drawn, beside the till's own work. */
export class NarcoticsCalls {
  private readonly register: NarcoticsRegister

  constructor(
    db: AppDatabase,
    private readonly background: Background,
    private readonly documents: PdfDocuments,
    private readonly shop: ShopIdentity,
  ) {
    this.register = new NarcoticsRegister(db)
  }

  products(): NarcoticProduct[] {
    return this.register.products()
  }

  /** Of one year; without one, since the first movement. */
  ledger(productId: number, year?: number): Promise<NarcoticLedger> {
    return this.background.run.narcoticLedger(productId, periodOf(year))
  }

  /**
   * The header is read here and handed over with the job. The name serves for the title of the
   * document alone; what is drawn depends on the id and the year.
   */
  async print(productId: number, name: string, year?: number): Promise<PdfDocument> {
    const header = this.shop.loadDocumentHeader()
    const bytes = await this.background.run.drawNarcoticsRegister(productId, periodOf(year), header)
    return this.documents.keep(bytes, `Registre ${name}`)
  }

  /**
   * The user comes from the session and not from the caller, who therefore cannot sign for
   * somebody else.
   */
  destroy(destruction: Destruction): void {
    this.register.destroy(destruction, currentUserId())
  }

  recordCount(count: NarcoticCount): void {
    this.register.recordCount(count, currentUserId())
  }
}

/**
 * The end is the first moment after the year: 2026 gives 1 January 2026 to 1 January 2027.
 */
const periodOf = (year?: number): Period =>
  year === undefined ? {} : { from: new Date(year, 0, 1), to: new Date(year + 1, 0, 1) }
