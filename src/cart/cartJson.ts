/*
 * Turns a cart into the text of a paused sale and that text back into a cart. Writing picks its
 * fields by name and turns maps, sets and dates into what JSON can hold. Reading trusts nothing
 * about the text: each value passes through a small guard that throws when the type is wrong, and
 * readCartJson catches this, so a text is read as a whole or not at all. A field that is to
 * survive a pause has to be both written and read here.
 */
import { isRecord } from '../common/isRecord'
import type { CoverageOptions } from '../customers/CoverageOptions'
import type { PrescriptionDraft } from '../pharmacy/PrescriptionDraft'
import type { Cart, CartLine, Patient } from './Cart'

/** The text of a paused sale. Answers to warnings stay out: they are asked again. */
export function cartJson(cart: Cart): string {
  // Besides the promotions and the allergy override, the dispensing authorisation and the order
  // aren't written either.
  const { items, priceTypeId, key, coverage, otherCovers, prescription } = cart
  // JSON drops a property that is undefined but writes one that is null; `optional` reads both as
  // absent. The other covers go in as pairs, since a Map would be written as an empty object.
  return JSON.stringify({
    items: items.map(lineRecord),
    priceTypeId,
    customerId: cart.customerId ?? null,
    customerName: cart.customerName ?? null,
    patient: cart.patient,
    discountAmount: cart.discountAmount,
    discountPercent: cart.discountPercent,
    discountedSubtotal: cart.discountedSubtotal,
    notes: cart.notes ?? null,
    promoCode: cart.promoCode ?? null,
    prescription: prescription && prescriptionRecord(prescription),
    coverage: coverage && coverageRecord(coverage),
    otherCovers: otherCovers && [...otherCovers].map(([id, cover]) => [id, coverageRecord(cover)]),
    key,
  })
}

/**
 * An optional field added to CartLine is lost in a pause, without a type error, unless it is added
 * here and in readLine.
 */
function lineRecord(line: CartLine) {
  return {
    productId: line.productId,
    variantId: line.variantId ?? null,
    productName: line.productName,
    variantName: line.variantName ?? null,
    sku: line.sku ?? null,
    barcode: line.barcode ?? null,
    quantity: line.quantity,
    unitPrice: line.unitPrice,
    taxRate: line.taxRate,
    image: line.image ?? null,
    priceTypeId: line.priceTypeId,
    priceTypeName: line.priceTypeName,
    unitSymbol: line.unitSymbol ?? null,
    allowDecimals: line.allowDecimals,
    notes: line.notes ?? null,
    sentQuantity: line.sentQuantity,
    unscanned: line.unscanned,
    categoryId: line.categoryId ?? null,
    quoteItemId: line.quoteItemId,
  }
}

/**
 * JSON can't hold a Map or a Set. Ids become text keys, so 12 with 'B-7' is written as
 * {"12":"B-7"}, and readCoverage makes them numbers again.
 */
const coverageRecord = ({ vouchers, excluded }: CoverageOptions) => ({
  vouchers: Object.fromEntries(vouchers),
  excluded: [...excluded],
})

/** Dates are written as local times, as the tills before this one did. */
function prescriptionRecord(draft: PrescriptionDraft) {
  const { prescribedOn } = draft
  // toISOString writes UTC, so the time is shifted first. Two hours ahead of UTC the offset is
  // -120: midnight on 24 December is 22:00 UTC the day before, and the shift makes it 00:00 on the
  // 24th.
  const local = prescribedOn && new Date(prescribedOn.getTime() - prescribedOn.getTimezoneOffset() * 60_000)
  // Cutting off the final Z matters: without it, Date reads a date with a time as local, which
  // undoes the shift.
  return { ...draft, prescribedOn: local?.toISOString().slice(0, -1) ?? null }
}

/** As a text holds it. The store gives it its promotions and, where the text has none, a key. */
export type StoredCart = Omit<Cart, 'key' | 'promotions'> & { key?: string }

/** None when the text isn't that of a cart. */
export function readCartJson(text: string): StoredCart | undefined {
  // Text that isn't JSON and a value of the wrong type both end in the catch, so one bad line
  // makes the whole cart unreadable.
  try {
    const cart = recordIn(JSON.parse(text))
    // A default stands in for a field that is missing or null, not for one of the wrong type: a
    // priceTypeId of "1" still throws.
    return {
      items: listIn(cart.items ?? []).map(readLine),
      priceTypeId: integerIn(cart.priceTypeId ?? 1),
      customerId: optional(integerIn, cart.customerId),
      customerName: optional(textIn, cart.customerName),
      patient: optional(readPatient, cart.patient),
      discountAmount: numberIn(cart.discountAmount ?? 0),
      discountPercent: numberIn(cart.discountPercent ?? 0),
      discountedSubtotal: optional(numberIn, cart.discountedSubtotal),
      notes: optional(textIn, cart.notes),
      promoCode: optional(textIn, cart.promoCode),
      prescription: optional(readPrescription, cart.prescription),
      coverage: optional(readCoverage, cart.coverage),
      otherCovers: optional(readCovers, cart.otherCovers),
      key: optional(textIn, cart.key),
    }
  } catch {
    return undefined
  }
}

/**
 * Product, name, quantity and unit price have no default: a line without one of them makes the
 * cart unreadable. Fields that aren't listed are dropped.
 */
function readLine(value: unknown): CartLine {
  const line = recordIn(value)
  return {
    productId: integerIn(line.productId),
    variantId: optional(integerIn, line.variantId),
    productName: textIn(line.productName),
    variantName: optional(textIn, line.variantName),
    sku: optional(textIn, line.sku),
    barcode: optional(textIn, line.barcode),
    quantity: numberIn(line.quantity),
    unitPrice: numberIn(line.unitPrice),
    taxRate: numberIn(line.taxRate ?? 0),
    image: optional(textIn, line.image),
    priceTypeId: integerIn(line.priceTypeId ?? 1),
    priceTypeName: textIn(line.priceTypeName ?? 'Détail'),
    unitSymbol: optional(textIn, line.unitSymbol),
    allowDecimals: flagIn(line.allowDecimals ?? false),
    notes: optional(textIn, line.notes),
    sentQuantity: numberIn(line.sentQuantity ?? 0),
    unscanned: optional(numberIn, line.unscanned),
    categoryId: optional(integerIn, line.categoryId),
    quoteItemId: optional(integerIn, line.quoteItemId),
  }
}

/**
 * An empty record is accepted and still counts as a patient: patientOf then doesn't fall back on
 * the customer.
 */
function readPatient(value: unknown): Patient {
  const { id, name } = recordIn(value)
  return { id: optional(integerIn, id), name: optional(textIn, name) }
}

/** A date that can't be read leaves the rest readable. */
function readPrescription(value: unknown): PrescriptionDraft {
  const draft = recordIn(value)
  // Unreadable text gives an invalid Date instead of throwing; its time is NaN, which is turned
  // into null below.
  const prescribedOn = typeof draft.prescribedOn === 'string' ? new Date(draft.prescribedOn) : null
  // Where the draft has null for what is unknown, `?? null` replaces the undefined that `optional`
  // gives.
  return {
    patientName: textIn(draft.patientName ?? ''),
    isForCustomer: optional(flagIn, draft.isForCustomer),
    prescriberName: optional(textIn, draft.prescriberName) ?? null,
    prescriberInfo: optional(textIn, draft.prescriberInfo) ?? null,
    isInfoTyped: optional(flagIn, draft.isInfoTyped),
    prescribedOn: prescribedOn && !Number.isNaN(prescribedOn.getTime()) ? prescribedOn : null,
    exempted: flagIn(draft.exempted ?? false),
    exemptedQuantities: optional(readQuantities, draft.exemptedQuantities),
    notes: optional(textIn, draft.notes) ?? null,
    renewals: integerIn(draft.renewals ?? 0),
    parentId: optional(integerIn, draft.parentId) ?? null,
    renewed: optional(readRenewed, draft.renewed),
  }
}

/**
 * Both numbers are needed once the record is there.
 */
function readRenewed(value: unknown): PrescriptionDraft['renewed'] {
  const { times, most } = recordIn(value)
  return { times: integerIn(times), most: integerIn(most) }
}

const readQuantities = (value: unknown) =>
  listIn(value).map((entry): [number, number] => {
    // A pair that is too short leaves undefined here, which the guards reject. The quantity may be
    // a fraction, as in [3, 1.5].
    const [productId, quantity] = listIn(entry)
    return [integerIn(productId), numberIn(quantity)]
  })

function readCoverage(value: unknown): CoverageOptions {
  const { vouchers, excluded } = recordIn(value)
  const entries = Object.entries(recordIn(vouchers ?? {}))
  // A key such as "a" becomes NaN, which integerIn rejects. A voucher without a number stays in
  // the map as null, because its key alone already selects the contract in coverCart.
  return {
    vouchers: new Map(
      entries.map(([id, number]) => [integerIn(id === '' ? Number.NaN : Number(id)), optional(textIn, number) ?? null]),
    ),
    excluded: new Set(listIn(excluded ?? []).map(integerIn)),
  }
}

/**
 * Reads the pairs that cartJson writes; if an id comes twice, the later cover counts.
 */
const readCovers = (value: unknown) =>
  new Map(
    listIn(value)
      .map(listIn)
      .map(([id, cover]) => [integerIn(id), readCoverage(cover)]),
  )

/**
 * Zero, false and empty text aren't absent: they go through `read` like other values.
 */
const optional = <T>(read: (value: unknown) => T, value: unknown): T | undefined =>
  value === undefined || value === null ? undefined : read(value)

/**
 * The cast isn't checked by the compiler: T is right only as long as the caller's test proves it.
 */
function expected<T>(isRight: boolean, value: unknown): T {
  if (!isRight) throw new TypeError('Not a cart')
  return value as T
}

/**
 * The values inside stay unknown, so each still needs a guard of its own.
 */
const recordIn = (value: unknown) => expected<Record<string, unknown>>(isRecord(value), value)
const listIn = (value: unknown) => expected<unknown[]>(Array.isArray(value), value)
const textIn = (value: unknown) => expected<string>(typeof value === 'string', value)
const flagIn = (value: unknown) => expected<boolean>(typeof value === 'boolean', value)
/**
 * Number.isFinite converts nothing, so the text "2" is refused. So is 1e999, which JSON.parse
 * reads as Infinity.
 */
const numberIn = (value: unknown) => expected<number>(Number.isFinite(value), value)
/**
 * 2.0 passes, being the same number as 2; 1.5 doesn't. The sign isn't checked.
 */
const integerIn = (value: unknown) => expected<number>(Number.isInteger(value), value)
