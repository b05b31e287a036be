/*
 * Holds a sale back until its open points are settled, then writes down who the medicines were for
 * and who answered for them. Before payment, `question` returns one open point at a time. Answers
 * come back through the cart: the override key, the dispensing authorization, the prescription
 * draft, and rights granted under the cart's `key`. Once the sale is stored, `record` works out
 * the listed medicines and the required right again instead of relying on what `question` found.
 * Nothing is kept between calls, so each check reads the cart and the database as they are then.
 */
import { authoriserOf, demandRight } from '../../auth/host/demandRight'
import { type Cart, type CartLine, patientOf } from '../../cart/Cart'
import { narcoticInRenewal } from '../../cart/narcoticInRenewal'
import { PackOpening } from '../../catalog/host/PackOpening'
import { ProductReviewService } from '../../catalog/host/ProductReviewService'
import type { Question } from '../../checkout/Question'
import type { SaleAnswer } from '../../checkout/SaleAnswer'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SalePatientsTable } from '../../data/db/ownTables'
import type { Sale } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { allergyOverrideKey } from '../AllergyMatch'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { isRenewable, mayServeRest, type PrescriptionView } from '../PrescriptionView'
import { holdsNarcotic, needsPrescription, type Schedules } from '../Schedules'
import { AllergyChecker } from './AllergyChecker'
import { NarcoticsRegister } from './NarcoticsRegister'
import { PrescriptionsRepository } from './PrescriptionsRepository'

/** What has to be right before goods, and medicines above all, are handed over. */
export class PreSaleChecks implements SaleStep {
  private readonly reviews: ProductReviewService
  private readonly lots: LotService
  private readonly packs: PackOpening
  private readonly narcotics: NarcoticsRegister
  private readonly allergies: AllergyChecker
  private readonly prescriptions: PrescriptionsRepository

  constructor(private readonly db: AppDatabase) {
    this.reviews = new ProductReviewService(db)
    this.lots = new LotService(db)
    this.packs = new PackOpening(db)
    this.narcotics = new NarcoticsRegister(db)
    this.allergies = new AllergyChecker(db)
    this.prescriptions = new PrescriptionsRepository(db)
  }

  /** Reviews come first: they may put a medicine on a list. */
  question(sale: SaleInHand): Question | undefined {
    // `??` stops at the first question, so a later check runs only when the earlier ones have
    // nothing to ask. A refusal thrown by `listQuestion` therefore shows up last.
    return (
      this.reviewQuestion(sale) ?? this.stockQuestion(sale) ?? this.allergyQuestion(sale) ?? this.listQuestion(sale)
    )
  }

  private reviewQuestion({ quantities }: SaleInHand): Question | undefined {
    const productIds = [...quantities.keys()]
    // Carries all product ids of the cart, not just those with a review pending.
    return this.reviews.pendingAmong(productIds).length > 0 ? { kind: 'reviews', productIds } : undefined
  }

  private stockQuestion({ quantities }: SaleInHand): Question | undefined {
    const issues = this.lots.checkExpiredStock(quantities)
    if (issues.length > 0) return { kind: 'expiredLots', issues }
    const shortUnits = this.packs.checkPackStock(quantities)
    if (shortUnits.length > 0) return { kind: 'packStock', texts: shortUnits }
    const shortNarcotics = this.narcotics.checkCart(quantities)
    if (shortNarcotics.length > 0) return { kind: 'narcoticsStock', texts: shortNarcotics }
  }

  private allergyQuestion({ cart, quantities }: SaleInHand): Question | undefined {
    const { prescription, key } = cart
    // Either the id or the typed name may be undefined: the cart may have no known customer, or no
    // prescription.
    const matches = this.allergies.matches([...quantities.keys()], patientOf(cart).id, prescription?.patientName)
    if (matches.length === 0) return undefined
    // An override holds only for the matches it was given for. If another product changes the key,
    // the question comes back, even though the right is still granted under this cart.
    const isOverridden = cart.allergyOverrideKey === allergyOverrideKey(matches)
    if (isOverridden && authoriserOf('pharmacy.allergy_override', { key })) return undefined
    return { kind: 'allergies', matches }
  }

  private listQuestion({ cart, quantities, userId }: SaleInHand): Question | undefined {
    const { key, prescription, dispensingAuthorization } = cart
    const schedules = this.prescriptions.schedulesOf([...quantities.keys()])
    // Without a listed medicine nothing below applies, even if a prescription is attached.
    if (schedules.size === 0) return undefined
    // Thrown rather than asked, because no answer in the cart would let a narcotic through on a
    // renewal.
    if (prescription?.parentId && holdsNarcotic(schedules)) throw new Refused(narcoticInRenewal)
    const renewed = prescription?.parentId ? this.prescriptions.view(prescription.parentId) : undefined
    // A parent prescription that can't be found counts as spent too, since `mayBeServed` is false
    // for an undefined view.
    const isRenewalSpent = Boolean(prescription?.parentId) && !mayBeServed(renewed, prescription)
    const doubt = renewed && !isRenewalSpent && this.renewalQuestion(cart, renewed, schedules, quantities)
    if (doubt) return doubt
    const right = rightToServe(schedules, prescription)
    const authoriserId = authoriserOf(right, { key })
    // For an exempted sale `right` is the one to sell without prescription, so an exemption nobody
    // has authorised leads back to the prescription question.
    const isUnauthorised = prescription?.exempted && !authoriserId
    if (isRenewalSpent || isUnauthorised || needsPrescription(schedules, quantities, prescription)) {
      return { kind: 'prescription', schedules: [...schedules], isRenewalSpent }
    }
    // An exempted sale that gets this far has its authoriser already. Otherwise a seller who holds
    // the right needs nobody else's agreement.
    if (prescription?.exempted || authoriserId === userId) return undefined
    const authorization = authorizationFor(right, schedules, quantities)
    if (authoriserId && dispensingAuthorization === authorization) return undefined
    const names = cart.items.filter(line => schedules.has(line.productId)).map(line => line.productName)
    return { kind: 'dispensing', right, action: `Délivrance : ${names.join(', ')}`, authorization }
  }

  /** Twice as much is two renewals, unless the first time was served in part. */
  private renewalQuestion(
    { items, prescription }: Cart,
    renewed: PrescriptionView,
    schedules: Schedules,
    quantities: Map<number, number>,
  ): Question | undefined {
    // Goods on no list may be sold beside a renewal, so they are left out of the refusal below.
    const listed = items.filter(({ productId }) => schedules.has(productId))
    // Without a figure in the draft, one renewal at a time is accepted. If the cart amounts to 2,
    // the question is asked while `most` is 1 and no longer once it is 2.
    const { times, most = 1 } = prescription?.renewed ?? {}
    // Zero times marks the rest of an earlier delivery, as `restOf` in `PrescriptionRenewals` sets
    // it. It uses up no further renewal, so the count below is skipped.
    const isRest = times === 0
    refuseBeside(listed, productId => this.prescriptions.servedBy([productId], renewed, isRest).length > 0)
    const doubt = isRest ? undefined : this.prescriptions.renewedAtOnce(quantities, renewed)
    if (doubt && doubt.most > most) return { kind: 'renewals', productName: doubt.item.productName, most: doubt.most }
  }

  /** Whoever answered for the medicines stands in the book. */
  record({ cart, quantities }: SaleInHand, recorded: Sale): Partial<SaleAnswer> | undefined {
    const { key, prescription } = cart
    const customerId = patientOf(cart).id ?? null
    // The patient can differ from the customer, since the name on the prescription is looked at as
    // well.
    const patientId = this.allergies.patientId(patientOf(cart).id, prescription?.patientName) ?? null
    // Comes before the early return, so it also applies to sales without listed medicines. A null
    // patient beside a known customer is stored too.
    if (patientId !== recorded.customerId)
      this.db.insert(SalePatientsTable, { saleId: recorded.id, customerId: patientId })
    const schedules = this.prescriptions.schedulesOf([...quantities.keys()])
    if (!prescription || schedules.size === 0) return undefined
    // Must be the same right `listQuestion` asked for, hence the shared `rightToServe`. Whoever it
    // yields is entered as validator.
    const validatedBy = demandRight(rightToServe(schedules, prescription), { key })
    return { prescription: this.prescriptions.recordForSale(prescription, { ...recorded, customerId }, validatedBy) }
  }
}

/** Another sale may have served the last renewal since this one was begun. */
function mayBeServed(renewed?: PrescriptionView, prescription?: PrescriptionDraft): boolean {
  const isRest = prescription?.renewed?.times === 0
  // A rest is judged by its own rule, because the last renewal may be used up while part of it is
  // still owed.
  return renewed !== undefined && (isRest ? mayServeRest(renewed) : isRenewable(renewed))
}

/** Another medicine, or more of one, would stand in the book on the word of somebody who never prescribed it. */
function refuseBeside(items: CartLine[], mayBeRenewed: (productId: number) => boolean): void {
  const other = items.find(({ productId }) => !mayBeRenewed(productId))
  if (other)
    throw new Refused(
      `« ${other.productName} » n'est pas ou plus à renouveler sur cette ordonnance : vendez-le à part.`,
    )
}

/** One right is enough: that for narcotics counts for the other lists too. */
function rightToServe(schedules: Schedules, prescription?: PrescriptionDraft): AppPermission {
  // Checked before the lists, so an exempted narcotic asks for this right and not for the
  // narcotics one.
  if (prescription?.exempted) return 'pharmacy.no_prescription'
  return holdsNarcotic(schedules) ? 'pharmacy.dispense_narcotic' : 'pharmacy.dispense_listed'
}

/** What a manager agrees to: more of a medicine is asked about again. */
function authorizationFor(right: AppPermission, schedules: Schedules, quantities: Map<number, number>): string {
  // Sorted by number so that the order of scanning doesn't change the text. Two of product 4 and
  // one of product 9 give `pharmacy.dispense_listed:4×2,9×1`; a third of product 4 makes it `4×3`,
  // which no longer equals what was agreed.
  const productIds = [...schedules.keys()].sort((a, b) => a - b)
  return `${right}:${productIds.map(id => `${id}×${quantities.get(id)}`).join(',')}`
}
