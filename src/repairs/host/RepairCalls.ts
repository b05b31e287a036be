/*
 * Gives the workshop's pages a single entry point to the host, passing most calls straight on to
 * the repair repository or the hand-back service. What it adds itself is a right check on unlock
 * codes, customer messages and printing. Messages and prints start by loading the repair afresh
 * and pair it with the shop's document header. A print then also fetches the sale made at
 * hand-back, if there is one, before choosing between ticket lines and a drawn page.
 */
import { demandRight } from '../../auth/host/demandRight'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import { creditNotePart } from '../../checkout/insurerParts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import type { PrinterService } from '../../printing/host/PrinterService'
import { type TextTicketOutcome, TextTickets } from '../../printing/host/TextTickets'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { HandBackChoice, HandBackResult } from '../handBackFigures'
import type { RepairDraft } from '../RepairDraft'
import type { RepairJob } from '../RepairJob'
import type { RepairStatus } from '../RepairStatus'
import { repairDepositMessage, repairReadyMessage } from '../repairMessages'
import { depositTicketLines, deviceLabelLines, exitTicketLines, RepairPrint, type RepairSale } from '../repairSlips'
import { RepairHandBack } from './RepairHandBack'
import { RepairRepository } from './RepairRepository'
import type { UnlockCodes } from './UnlockCodes'

/** What the workshop's pages ask of the host. */
export class RepairCalls {
  private readonly repairs: RepairRepository
  private readonly handBacks: RepairHandBack
  private readonly sales: SaleRepository
  private readonly tickets: TextTickets

  constructor(
    db: AppDatabase,
    codes: UnlockCodes,
    private readonly shop: ShopIdentity,
    printers: PrinterService,
    private readonly documents: PdfDocuments,
  ) {
    this.repairs = new RepairRepository(db, codes)
    // The hand-back works on the same repository instance, so its cash movements and journal
    // entries go through the same methods as those of the calls below.
    this.handBacks = new RepairHandBack(db, this.repairs)
    this.sales = new SaleRepository(db)
    this.tickets = new TextTickets(printers, documents)
  }

  list(): RepairJob[] {
    return this.repairs.listRepairs()
  }

  load(id: number): RepairJob | null {
    return this.repairs.loadRepair(id)
  }

  findByCode(code: string): number | null {
    return this.repairs.findByCode(code)
  }

  unlockCode(id: number): string | null {
    return this.repairs.unlockCode(id)
  }

  /** Whoever takes a device in may note its code. */
  create(draft: RepairDraft, advance: number, sessionId: number | null): number {
    return this.repairs.createRepair(draft, advance, sessionId)
  }

  update(id: number, draft: RepairDraft): void {
    // The right is asked only when the draft carries a code field at all. An undefined code leaves
    // the stored one as it is, while a blank one clears it, so clearing also needs the right. The
    // check runs before anything is written.
    if (draft.unlockCode !== undefined) demandRight('repairs.unlock_code')
    this.repairs.updateRepair(id, draft)
  }

  changeStatus(id: number, status: RepairStatus, comment: string): void {
    this.repairs.changeStatus(id, status, comment)
  }

  addComment(id: number, text: string): void {
    this.repairs.addComment(id, text)
  }

  recordAdvance(id: number, amount: number, sessionId: number): void {
    this.repairs.recordAdvance(id, amount, sessionId)
  }

  returnAdvance(id: number, amount: number, sessionId: number): void {
    this.repairs.returnAdvance(id, amount, sessionId)
  }

  addStockPart(id: number, part: { productId: number; quantity: number; unitPrice: number }): void {
    this.repairs.addStockPart(id, part)
  }

  addFreeLine(id: number, line: { description: string; quantity: number; unitPrice: number }): void {
    this.repairs.addFreeLine(id, line)
  }

  billEstimate(id: number, estimate: number): void {
    this.repairs.billEstimate(id, estimate)
  }

  removeItem(itemId: number): void {
    this.repairs.removeItem(itemId)
  }

  /**
   * The session may be null because a hand-back can happen without any money moving; the service
   * refuses a null session as soon as money comes in or goes out.
   */
  handBack(id: number, choice: HandBackChoice, sessionId: number | null): HandBackResult {
    return this.handBacks.handBack(id, choice, sessionId)
  }

  cancelHandBack(id: number, sessionId: number | null): void {
    this.handBacks.cancel(id, sessionId)
  }

  /** The customer's message, about the repair as it stands. */
  message(id: number, about: 'deposit' | 'collection'): string {
    // Both message builders take the same two arguments, so picking the function is enough. A
    // repair that can't be found is refused by job() before any text is built.
    const message = about === 'deposit' ? repairDepositMessage : repairReadyMessage
    return message(this.job(id), this.shop.loadDocumentHeader().name)
  }

  /** A ticket goes to the printer; an A4 slip, and every ticket of a shop without printers, is a page to print. */
  async print(id: number, print: RepairPrint): Promise<TextTicketOutcome> {
    const job = this.job(id)
    const header = this.shop.loadDocumentHeader()
    // Undefined until a hand-back has produced a sale; the exit ticket and the A4 slip both
    // receive it in that state too.
    const sale = this.saleOf(job)
    const name = `${RepairPrint[print].name} ${job.repair.reference}`
    // Takes its parameter type from TextTickets.print, so the three ticket branches stay in step
    // with that signature. They share one name, made from the print's label and the repair's
    // reference.
    const printTicketLines = (lines: Parameters<TextTickets['print']>[0]) => this.tickets.print(lines, name)
    if (print === 'depositTicket') return printTicketLines(depositTicketLines(job, header))
    if (print === 'exitTicket') return printTicketLines(exitTicketLines(job, header, sale))
    if (print === 'deviceLabel') return printTicketLines(deviceLabelLines(job))
    // The three ticket prints have returned by now. Of what is left, exitA4 draws the exit slip
    // and anything else draws the deposit slip, so a new print kind needs its own branch above or
    // it comes out as a deposit slip.
    const kind = print === 'exitA4' ? 'exit' : 'deposit'
    return { document: await this.documents.draw('repairSlip', { kind, job, header, sale }, name) }
  }

  private saleOf({ repair: { saleId } }: RepairJob): RepairSale | undefined {
    // A repair has no saleId before hand-back, nor after one where nothing was billed. Both cases,
    // and a sale that isn't found, end as undefined.
    const sale = saleId === null ? null : this.sales.saleById(saleId)
    // The credit note's share isn't read from the sale itself: it is worked out from the sale's
    // details and added to a copy.
    return sale ? { ...sale, byCreditNote: creditNotePart(this.sales.loadSaleDetails(sale)) } : undefined
  }

  private job(id: number): RepairJob {
    const job = this.load(id)
    // Turns the null of load() into a refusal, so message() and print() can rely on having a
    // repair.
    if (!job) throw new Refused('Réparation introuvable')
    return job
  }
}
