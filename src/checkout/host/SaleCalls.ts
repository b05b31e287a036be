/*
 * Prices a cart afresh on the host, asks whatever must be settled first and then writes the sale.
 * Both openQuestion and record go through inHand, which gathers current promotions, insurer cover,
 * payment methods and credit note into one SaleInHand, and through firstQuestion, which compares
 * those figures with the ones the tender says were shown. What counts as open is therefore the
 * same when asking and when recording. Recording adds the refusals around that check, then hands
 * over to SaleRepository and lets the steps add their own records. No transaction is opened here,
 * so whoever calls record has to supply one.
 */
import { currentUserId } from '../../auth/host/demandRight'
import {
  bestPromotion,
  type Cart,
  cartTotal,
  discountTotal,
  patientOf,
  promotionDiscount,
  promotionItems,
  quantitiesByProduct,
} from '../../cart/Cart'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import { promotionShares } from '../../cart/PromotionRule'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { amountTolerance } from '../../common/amounts'
import { type CoverageResult, coveredBy, insurerTotal } from '../../customers/CoverageResult'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { recordingKey } from '../../link/host/pages'
import { recordedAnswer } from '../../link/host/recordedCalls'
import { Refused } from '../../link/Refused'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import {
  type CheckoutDialogState,
  creditNoteUsed,
  remaining,
  validationMessage,
  voucherMethod,
} from '../CheckoutDialogState'
import type { Question } from '../Question'
import type { SaleAnswer } from '../SaleAnswer'
import type { SaleInHand, SaleStep } from '../SaleStep'
import { saleNotesText } from '../saleNotesText'
import type { PaymentInput, Tender } from '../Tender'
import { Unanswered } from '../Unanswered'
import { type NewSale, SaleRepository } from './SaleRepository'

/** What insurers pay of a cart; none when it isn't covered. */
export type CartCover = (cart: Cart) => CoverageResult | undefined

/**
 * Turns a cart into a sale. The page asks what is still open, answers, and sends the sale, which is then recorded whole
 * or refused: the host trusts the names and prices of the cart, which the customer was told, and nothing else.
 */
export class SaleCalls {
  private readonly sales: SaleRepository
  private readonly methods: PaymentMethodRepository
  private readonly promotions: PromotionRepository
  private readonly products: ProductRepository
  private readonly customers: CustomersRepository

  /** The steps ask in their order. */
  constructor(
    private readonly db: AppDatabase,
    private readonly cover: CartCover,
    private readonly steps: SaleStep[],
  ) {
    // The repositories share one db, so that what record writes through them belongs together.
    this.sales = new SaleRepository(db)
    this.methods = new PaymentMethodRepository(db)
    this.promotions = new PromotionRepository(db)
    this.products = new ProductRepository(db)
    this.customers = new CustomersRepository(db)
  }

  /**
   * Without a tender there are no shown figures to compare, so only the steps can ask. Undefined
   * means that nothing is open.
   */
  openQuestion(cart: Cart, tender?: Tender): Question | undefined {
    return this.firstQuestion(this.inHand(cart, tender))
  }

  /** To be recorded under the cart's own key. */
  record(cart: Cart, tender: Tender): SaleAnswer {
    // soldAs looks the answer up by the cart's key. A sale recorded under another key would seem
    // still to be paid.
    if (recordingKey() !== cart.key) throw new Error('A sale is recorded under the key of its cart')
    // The order matters: inHand calculates with these quantities and amounts, so they are checked
    // first. The accepted methods come from the sale in hand, and refuseIncomplete reckons with
    // vouchers as if every question had been answered.
    this.refuseUnsound(cart, tender)
    const sale = this.inHand(cart, tender)
    this.refuseUnaccepted(sale, tender)
    // The error doesn't carry the question; openQuestion with the same cart and tender returns it.
    if (this.firstQuestion(sale)) throw new Unanswered()
    this.refuseIncomplete(sale, tender)
    const recorded = this.sales.createSale(this.newSale(sale, tender))
    this.sales.recordStockForSale(recorded, sale.userId)
    // Chosen from sale.cart, whose promotions inHand has just loaded, not from those the page sent
    // along.
    const promotion = bestPromotion(sale.cart)
    if (promotion) {
      this.promotions.countUse(promotion.rule.id, recorded.id)
      const shares = promotionShares(
        promotion.rule,
        promotionItems(sale.cart, promotion.rule.code),
        promotionDiscount(sale.cart),
      )
      // itemsOf returns the lines by id, which is the order in which createSale inserted them from
      // the cart.
      this.promotions.keepByLine(this.sales.itemsOf(recorded.id), shares)
    }
    // Steps run once the sale and its stock are written. One without a record method yields
    // undefined, which Object.assign skips; where two answers share a field, the later step wins.
    const answers = this.steps.map(step => step.record?.(sale, recorded))
    const { paidByCreditNote: paid, total, toCollect } = sale
    // The balance is read after createSale has taken its part: of a credit note of 5000 with 3000
    // used and nothing else changing, 2000 is left.
    const creditNote = paid > 0 ? { paid, left: this.customers.creditNoteOf(cart.customerId) } : undefined
    // Read again because completeSale has set completedAt since, which the row in `recorded`
    // lacks.
    const answer: SaleAnswer = { sale: this.sales.saleById(recorded.id)!, insurerShare: total - toCollect, creditNote }
    return Object.assign(answer, ...answers)
  }

  /** What a cart was sold as; none when it is still to be paid. */
  soldAs(key: string): SaleAnswer | undefined {
    return recordedAnswer(this.db, key, 'sales.record')?.answer as SaleAnswer | undefined
  }

  /**
   * The conditions are written so that NaN fails them too. A negative payment gets through, but
   * paymentOf counts it as zero and newSale leaves it out.
   */
  private refuseUnsound({ items }: Cart, { payments, changeVoucher }: Tender): void {
    if (items.length === 0) throw new Refused('Le panier est vide.')
    if (![changeVoucher, ...payments.map(({ amount }) => amount)].every(Number.isFinite))
      throw new Refused('Montant invalide')
    if (!items.every(line => line.quantity > 0 && line.unitPrice >= 0 && line.taxRate >= 0))
      throw new Refused('Quantité invalide')
  }

  private refuseUnaccepted({ methods }: SaleInHand, { payments }: Tender): void {
    // Of vouchers counts what the customer has paid with them, even if they have been switched off since.
    const accepted = methods.filter(method => method.isActive || method === voucherMethod(methods))
    // An empty list of payments passes, as when insurers or the customer's account bear the whole
    // sale. Whether that is enough is for refuseIncomplete to say.
    if (!payments.every(({ paymentMethodId }) => accepted.some(({ id }) => id === paymentMethodId)))
      throw new Refused("Ce mode de paiement n'est plus accepté.")
  }

  /** By the rules of the payment dialog. */
  private refuseIncomplete(sale: SaleInHand, tender: Tender): void {
    // Given the part of the credit note that will be booked, where inHand starts from the whole
    // balance to find that part.
    const message = validationMessage(paymentOf(sale, tender, sale.paidByCreditNote))
    if (message) throw new Refused(message)
  }

  /**
   * Works in two passes: first the figures that depend on the cart alone, then, if there is a
   * tender, what the credit note pays and what stays on credit.
   */
  private inHand(cart: Cart, tender?: Tender): SaleInHand {
    // Replaces the promotions in the cart, so one that has ended since no longer lowers the total.
    const current = { ...cart, promotions: this.promotions.activePromotions() }
    const total = cartTotal(current)
    const coverage = this.cover(current)
    // With a total of 10000 of which insurers bear 7000, 3000 is left to collect. Other methods
    // get the insurers' 7000 back as total - toCollect.
    const toCollect = total - (coverage ? insurerTotal(coverage) : 0)
    const figures = { cart: current, methods: this.methods.list(), total, toCollect }
    const payment = tender && paymentOf(figures, tender, this.customers.creditNoteOf(cart.customerId))
    // Credit never goes below zero, so an overpayment isn't taken for a debt.
    return {
      ...figures,
      tender,
      userId: currentUserId(),
      quantities: quantitiesByProduct(cart),
      coverage,
      paidByCreditNote: payment ? creditNoteUsed(payment) : 0,
      credit: payment ? Math.max(0, remaining(payment)) : 0,
    }
  }

  /**
   * Returns one question at a time, figures before steps. If the total and the insurers' share
   * have both moved, only the total is reported.
   */
  private firstQuestion(sale: SaleInHand): Question | undefined {
    const { tender, total, toCollect, paidByCreditNote } = sale
    // What is no number has moved as well.
    const hasMoved = (figure: number, shown: number) => !(Math.abs(figure - shown) <= amountTolerance)
    if (tender && hasMoved(total, tender.shown.total)) return { kind: 'figures', moved: 'total' }
    if (tender && hasMoved(total - toCollect, tender.shown.insurerShare))
      return { kind: 'figures', moved: 'insurerShare' }
    // Spent at another till meanwhile, or just given: the customer was told another amount.
    if (hasMoved(paidByCreditNote, tender?.shown.paidByCreditNote ?? paidByCreditNote))
      return { kind: 'figures', moved: 'creditNote' }
    // A step is asked only when those before it have no question left, so reordering them changes
    // what the page is asked first.
    for (const step of this.steps) {
      const question = step.question?.(sale)
      if (question) return question
    }
  }

  private newSale(sale: SaleInHand, tender: Tender): NewSale {
    const { cart, userId, coverage, paidByCreditNote } = sale
    // Cost prices come from the catalogue rather than the cart; a product no longer found there is
    // recorded with a cost of 0.
    const products = this.products.productRowsById(cart.items.map(line => line.productId))
    // With a promotion the percentage is stored as 0, while discountAmount still holds the whole
    // discount.
    const hasPromotion = bestPromotion(cart) !== undefined
    return {
      cashRegisterId: tender.sessionId ?? null,
      // Of what an insurer refuses later, somebody has to know.
      customerId: cart.customerId ?? (coverage && patientOf(cart).id) ?? null,
      userId,
      priceTypeId: cart.priceTypeId,
      notes: saleNotesText(cart),
      items: cart.items.map(line => ({
        productId: line.productId,
        variantId: line.variantId ?? null,
        productName: line.productName,
        variantName: line.variantName ?? null,
        sku: line.sku ?? null,
        quantity: line.quantity,
        unitPrice: line.unitPrice,
        costPrice: products.get(line.productId)?.costPrice ?? 0,
        taxRate: line.taxRate,
        notes: line.notes ?? null,
      })),
      payments: [...tender.payments.filter(({ amount }) => amount > 0), ...insurersPayments(sale)],
      discountPercent: hasPromotion ? 0 : cart.discountPercent,
      discountAmount: discountTotal(cart),
      paidByCreditNote,
    }
  }
}

/** As the payment dialog reckons with it. */
function paymentOf(
  { cart, methods, total, toCollect }: Pick<SaleInHand, 'cart' | 'methods' | 'total' | 'toCollect'>,
  { payments, changeVoucher }: Tender,
  creditNote: number,
): CheckoutDialogState {
  // Negative amounts become zero, so they can't raise what remains to be paid.
  const amounts = new Map(payments.map(({ paymentMethodId, amount }) => [paymentMethodId, Math.max(0, amount)]))
  return {
    cart,
    insurerShare: total - toCollect,
    creditNote,
    methods,
    amounts,
    // Or there would still be a question.
    paidInVouchers: amounts.get(voucherMethod(methods)?.id ?? 0) ?? 0,
    references: new Map(payments.map(({ paymentMethodId, reference }) => [paymentMethodId, reference ?? ''])),
    chosenVoucherAmount: changeVoucher,
    voucherMax: 0,
  }
}

/**
 * One payment per contract, in the order of the coverage. SaleRepository.insurersShares later
 * pairs payments and coverages by place, so this order has to stay.
 */
function insurersPayments({ cart, coverage, methods }: SaleInHand): PaymentInput[] {
  if (!coverage || coverage.contracts.length === 0) return []
  // The method must exist under this slug, by which insurersShares also finds these payments
  // again. It is taken even when switched off.
  const paymentMethodId = methods.find(({ slug }) => slug === 'tiers-payant')!.id
  return coverage.contracts.map(covered => {
    const { label, patientInsuranceId } = covered.contract
    // Label "Mutuelle" with voucher " 42 " gives "Mutuelle, bon 42", and a blank voucher gives
    // "Mutuelle". correctVoucher replaces the text from ", bon " onwards, so both must keep the
    // same form.
    const voucher = cart.coverage?.vouchers.get(patientInsuranceId)?.trim()
    return { paymentMethodId, amount: coveredBy(covered), reference: voucher ? `${label}, bon ${voucher}` : label }
  })
}
