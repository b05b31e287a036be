/*
 * Converts between a stored product and the texts of its form, and judges those texts before
 * saving. newForm and openedForm fill the fields. On saving, productDraft, formFaults and
 * unusualPrices take the form together with the changes, the fields that the user touched. Amounts
 * are taken from the changes, so an untouched one is never written back from its displayed text.
 * Faults are meant to block saving, whereas unusual prices are only texts to ask about.
 */
import { amountFieldText, parseQuantityText, readAmountField } from '../../common/fieldFormat'
import { formatQuantity, formatUnitPrice } from '../../common/format'
import type { PriceType } from '../../data/db/tables'
import type { Counted } from '../../stock/page/CountField'
import type { Faults } from '../../ui/useForm'
import type { EditedProduct } from '../host/ProductCalls'
import { isMistyped } from '../isMistyped'
import { prescriptionListFromName } from '../PrescriptionList'
import { type MedicineDraft, type ProductDraft, productFaults } from '../ProductDraft'
import { photoAddress } from '../photoAddress'
import { storageConditionFromName } from '../StorageCondition'

/** What the fields hold. Amounts and quantities are texts, as typed. */
export interface ProductForm
  extends Omit<MedicineDraft, 'referencePrice'>,
    Required<
      Omit<
        ProductDraft,
        'id' | 'costPrice' | 'prices' | 'unitPrices' | 'stockChange' | 'lowStockThreshold' | 'medicine' | 'photo'
      >
    > {
  /** Where the photo is shown from; a new one is itself this address (`data:`). */
  photo: string | null
  /**
   * When false, the draft carries null for the medicine, whatever its fields still hold.
   */
  isMedicine: boolean
  referencePrice: string
  cost: string
  /**
   * The quantity as it was when the form was opened; it isn't saved itself.
   */
  stock: string
  /**
   * Present once another quantity was typed, along with the one shown at that time.
   */
  countedStock?: Counted
  threshold: string
  /**
   * One field for each price type, absent where the product has no such price.
   */
  [price: PriceField]: string | undefined
}

type PriceField = `price ${number}`
/**
 * Type 3 gives "price 3"; changedPrices reads the id back from after the space.
 */
export const priceField = (priceTypeId: number): PriceField => `price ${priceTypeId}`

export function newForm(lowStockThreshold: number): ProductForm {
  return {
    name: '',
    sku: '',
    barcode: '',
    description: '',
    photo: null,
    isMedicine: false,
    list: 'none',
    dci: '',
    dosage: '',
    form: '',
    laboratory: '',
    registrationNumber: '',
    storage: 'ambient',
    reimbursable: false,
    referencePrice: '',
    therapeuticClass: '',
    posology: '',
    isListVerified: false,
    categoryId: null,
    unitId: null,
    taxRateId: null,
    cost: '',
    stock: '0',
    threshold: String(lowStockThreshold),
    isActive: true,
    isFeatured: false,
    trackStock: true,
    tracksBatches: true,
  }
}

export function openedForm({ product, prices, stockQuantity, medicine }: EditedProduct): ProductForm {
  const { name, sku, categoryId, unitId, taxRateId, isActive, isFeatured, trackStock, tracksBatches } = product
  // Later entries win: the defaults come first, then the medicine, then the product. The defaults
  // have no price fields, and isListVerified keeps its default of false.
  const form: ProductForm = {
    ...newForm(product.lowStockThreshold),
    ...(medicine && openedMedicine(medicine)),
    name,
    sku,
    barcode: product.barcode ?? '',
    description: product.description ?? '',
    photo: photoAddress(product),
    categoryId,
    unitId,
    taxRateId,
    cost: amountFieldText(product.costPrice),
    stock: formatQuantity(stockQuantity),
    isActive,
    isFeatured,
    trackStock,
    tracksBatches,
  }
  // If a price type occurs twice, its first price is kept.
  for (const { priceTypeId, price } of prices) form[priceField(priceTypeId)] ??= amountFieldText(price)
  return form
}

/**
 * Missing texts become empty strings, since the fields hold no null. A missing reference price
 * opens as an empty field, not as 0.
 */
function openedMedicine(medicine: NonNullable<EditedProduct['medicine']>): Partial<ProductForm> {
  return {
    isMedicine: true,
    list: prescriptionListFromName(medicine.prescriptionList),
    dci: medicine.dci ?? '',
    dosage: medicine.dosage ?? '',
    form: medicine.form ?? '',
    laboratory: medicine.laboratory ?? '',
    registrationNumber: medicine.registrationNumber ?? '',
    storage: storageConditionFromName(medicine.storage),
    reimbursable: medicine.reimbursable,
    referencePrice: medicine.referencePrice === null ? '' : amountFieldText(medicine.referencePrice),
    therapeuticClass: medicine.therapeuticClass ?? '',
    posology: medicine.posology ?? '',
  }
}

/** What to save: amounts and stock only where the user has changed them. */
export function productDraft(form: ProductForm, changes: Partial<ProductForm>, id?: number): ProductDraft {
  // Undefined tells that a value was not touched, which is the case for the cost, the photo and
  // the reference price alike. The stock goes out as a difference: 2,5 counted where 4 was shown
  // gives -1.5. An emptied threshold falls back to 10.
  return {
    id,
    name: form.name,
    sku: form.sku,
    barcode: form.barcode,
    description: form.description,
    categoryId: form.categoryId,
    unitId: form.unitId,
    taxRateId: form.taxRateId,
    costPrice: changes.cost === undefined ? undefined : readAmountField(changes.cost),
    prices: changedPrices(changes),
    stockChange: form.countedStock && stockChange(form.countedStock),
    lowStockThreshold: form.threshold === '' ? 10 : Number(form.threshold),
    isActive: form.isActive,
    isFeatured: form.isFeatured,
    trackStock: form.trackStock,
    tracksBatches: form.tracksBatches,
    medicine: form.isMedicine ? medicineDraft(form, changes) : null,
    isListVerified: form.isListVerified,
  }
}

/** Three pieces that are missing are still missing after three others were sold. */
const stockChange = ({ text, shown }: Counted) => (parseQuantityText(text) ?? 0) - shown

/** The new photo as a file; null when it has been taken away, nothing when it stays. */
export function changedPhoto({ photo }: Partial<ProductForm>): ProductDraft['photo'] {
  // Drops everything up to the comma of the data address and turns the rest from base64 into
  // bytes, one per character.
  if (!photo) return photo === null ? null : undefined
  return Uint8Array.from(atob(photo.slice(photo.indexOf(',') + 1)), letter => letter.charCodeAt(0))
}

function changedPrices(changes: Partial<ProductForm>): Map<number, number> {
  const prices = Object.entries(changes).filter(([field]) => field.startsWith('price '))
  // "price 3" with "83,5" becomes the entry 3 → 83.5. Price types that weren't touched are absent
  // from the map.
  return new Map(prices.map(([field, text]) => [Number(field.split(' ')[1]), readAmountField(text as string)]))
}

function medicineDraft(form: ProductForm, { referencePrice }: Partial<ProductForm>): MedicineDraft {
  // For the reference price, untouched gives undefined, and an emptied field or 0 gives null,
  // which takes it away.
  return {
    list: form.list,
    dci: form.dci,
    dosage: form.dosage,
    form: form.form,
    laboratory: form.laboratory,
    registrationNumber: form.registrationNumber,
    storage: form.storage,
    reimbursable: form.reimbursable,
    referencePrice: referencePrice === undefined ? undefined : readAmountField(referencePrice) || null,
    therapeuticClass: form.therapeuticClass,
    posology: form.posology,
  }
}

/** What must be put right before saving, by field. */
export function formFaults(
  form: ProductForm,
  changes: Partial<ProductForm>,
  priceTypes: Pick<PriceType, 'id' | 'isDefault'>[],
): Faults<ProductForm> {
  const faults: Faults<ProductForm> = {}
  // The first message for a field stays; the loop over the changes below replaces it when an
  // amount can't be read.
  for (const { field, message } of productFaults(productDraft(form, changes))) faults[field] ??= message
  for (const [field, value] of Object.entries(changes)) {
    if (isAmount(field) && isUnreadable(value as string)) faults[field] = 'Montant invalide'
  }
  // Without a count this stands for 0 typed over 0, which passes the check.
  const { text, shown } = form.countedStock ?? { text: '0', shown: 0 }
  // Whoever empties the field hasn't said that the shelf is empty.
  if (parseQuantityText(text) === null && (text || shown)) faults.stock = 'Quantité invalide'
  for (const { id, isDefault } of priceTypes) {
    // A blank price is missing, and so is one that was changed to 0. An untouched "0" passes. An
    // unreadable price also reads as 0, but keeps its "Montant invalide", since ??= doesn't
    // replace a message.
    const price = priceField(id)
    // An article may have been imported at 0.
    const isMissing = !form[price]?.trim() || (changes[price] !== undefined && readAmountField(changes[price]) === 0)
    if (isDefault && isMissing) faults[price] ??= 'Prix requis'
  }
  return faults
}

/** Prices that look mistyped, each beside what it was or what the article costs. */
export function unusualPrices(
  form: ProductForm,
  changes: Partial<ProductForm>,
  opened: ProductForm,
  priceTypes: Pick<PriceType, 'id' | 'name'>[],
): string[] {
  // Read from the form and not from the changes, so an untouched purchase price is compared too.
  const cost = readAmountField(form.cost)
  return priceTypes.flatMap(({ id, name }) => {
    const field = priceField(id)
    const price = readAmountField(form[field] ?? '')
    const before = readAmountField(opened[field] ?? '')
    const isChanged = changes[field] !== undefined
    const text = `Prix ${name} : ${formatUnitPrice(price)}`
    // Returning here gives at most one text per price type, even if the price also lies below the
    // cost.
    if (isChanged && isMistyped(price, before)) return [`${text}, au lieu de ${formatUnitPrice(before)}`]
    // A price that was already below cost isn't brought up until it or the cost is changed. If the
    // cost goes from 8105 to 11000, an untouched price of 9000 is named. An empty price reads as 0
    // and is left out.
    const isBelowCost = price > 0 && price < cost && (isChanged || changes.cost !== undefined)
    return isBelowCost ? [`${text}, moins que le prix d’achat (${formatUnitPrice(cost)})`] : []
  })
}

/**
 * Tells which changed fields hold amounts, so that other texts, such as a name with figures in it,
 * aren't checked as amounts.
 */
const isAmount = (field: string): field is 'cost' | 'referencePrice' | PriceField =>
  field === 'cost' || field === 'referencePrice' || field.startsWith('price ')

/** "12,3,4": there are figures in it, and yet it reads as nothing. */
const isUnreadable = (text: string) => /[1-9]/.test(text) && readAmountField(text) === 0
