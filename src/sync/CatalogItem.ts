/*
 * Turns the JSON of one portal product into a CatalogItem. catalogItemFromJson reads the fields
 * and hands the lots and the medicine data to helpers of their own. Values that can't be used,
 * such as a negative price, an unreadable date or an unknown storage condition, become undefined,
 * so that the importer can tell "not said" from a value. A reimbursable flag of the wrong type
 * throws instead.
 */
import { normalizeScanCode } from '../catalog/normalizeScanCode'
import { PrescriptionList } from '../catalog/PrescriptionList'
import { StorageCondition } from '../catalog/StorageCondition'
import { isAbsent, type JsonObject, listIn, objectIn, optionalNumber, optionalText, textIn } from './jsonFields'

/** A product of the shop's portal. What it doesn't say is left out. */
export interface CatalogItem {
  remoteId: string
  name: string
  category?: string
  barcode?: string
  sku?: string
  detailPrice?: number
  semiWholesalePrice?: number
  wholesalePrice?: number
  costPrice?: number
  /**
   * The importer books it for a newly created product only, and it also limits what the lots may
   * hold.
   */
  initialStock?: number
  unit?: string
  /** In percent. */
  taxRate?: number
  pharmacy: CatalogPharmacyInfo
  lots: CatalogLot[]
}

export interface CatalogLot {
  batchNumber?: string
  expiryDate?: Date
  quantity: number
}

export interface CatalogPharmacyInfo {
  /** Null for what is no medicine; left out when the portal doesn't know. */
  list?: PrescriptionList | null
  dci?: string
  dosage?: string
  form?: string
  laboratory?: string
  registrationNumber?: string
  therapeuticClass?: string
  posology?: string
  storage?: StorageCondition
  reimbursable?: boolean
  referencePrice?: number
}

/**
 * A pharmacy field that is no object gives empty medicine data, and absent lots an empty list, so
 * callers needn't check either.
 */
export function catalogItemFromJson(value: unknown): CatalogItem {
  const json = objectIn(value, 'items')
  return {
    remoteId: textIn(json, 'id'),
    name: textIn(json, 'name').trim(),
    category: optionalText(json.category),
    barcode: scanCodeIn(json.barcode),
    sku: optionalText(json.sku),
    detailPrice: priceIn(json, 'sale_price'),
    semiWholesalePrice: priceIn(json, 'semi_wholesale_price'),
    wholesalePrice: priceIn(json, 'wholesale_price'),
    costPrice: priceIn(json, 'cost_price'),
    initialStock: optionalNumber(json, 'initial_stock'),
    unit: optionalText(json.unit),
    taxRate: optionalNumber(json, 'tax_rate'),
    pharmacy: typeof json.pharmacy === 'object' && json.pharmacy ? pharmacyInfo(json.pharmacy as JsonObject) : {},
    lots: isAbsent(json.lots) ? [] : listIn(json.lots, 'lots').map(lot => catalogLot(objectIn(lot, 'lots'))),
  }
}

/** One below zero says nothing: the product comes without it. */
function priceIn(json: JsonObject, name: string): number | undefined {
  const price = optionalNumber(json, name)
  // Zero is kept as a price.
  return price === undefined || price < 0 ? undefined : price
}

/**
 * A code of which nothing is left after normalising becomes undefined, so that no product is
 * looked up by an empty one.
 */
export const scanCodeIn = (value: unknown) => normalizeScanCode(optionalText(value) ?? '') || undefined

function catalogLot(json: JsonObject): CatalogLot {
  return {
    batchNumber: optionalText(json.number),
    expiryDate: dateIn(optionalText(json.expiry)),
    quantity: optionalNumber(json, 'quantity') ?? 0,
  }
}

/** A date without an hour is a day of the shop. */
function dateIn(text = ''): Date | undefined {
  if (!/^\d{4}-\d{2}-\d{2}/.test(text)) return undefined
  // JavaScript reads a bare "2026-03-13" as midnight UTC, which can be the day before in local
  // time; with T00:00 added it is local midnight. Text such as "2026-13-01" passes the pattern but
  // gives an invalid date, which the next line drops.
  const date = new Date(text.length === 10 ? `${text}T00:00` : text)
  return Number.isNaN(date.getTime()) ? undefined : date
}

function pharmacyInfo(json: JsonObject): CatalogPharmacyInfo {
  const { reimbursable, storage } = json
  if (!isAbsent(reimbursable) && typeof reimbursable !== 'boolean') throw new TypeError('reimbursable')
  return {
    list: listOf(json),
    dci: optionalText(json.dci),
    dosage: optionalText(json.dosage),
    form: optionalText(json.form),
    laboratory: optionalText(json.laboratory),
    registrationNumber: optionalText(json.registration_number),
    therapeuticClass: optionalText(json.therapeutic_class),
    posology: optionalText(json.posology),
    storage: isKeyOf(StorageCondition, storage) ? storage : undefined,
    reimbursable: reimbursable ?? undefined,
    referencePrice: priceIn(json, 'reference_price'),
  }
}

/**
 * Three results: null for kind "other", the list for a medicine whose list is known, and undefined
 * for the rest. The importer deletes medicine data on null but asks for a review on undefined, so
 * the two must not be mixed up.
 */
function listOf({ kind, list }: JsonObject): PrescriptionList | null | undefined {
  if (kind === 'other') return null
  const named = optionalText(list)
  return kind === 'medicine' && isKeyOf(PrescriptionList, named) ? named : undefined
}

function isKeyOf<Members extends object>(members: Members, key: unknown): key is keyof Members {
  // Own keys only: "toString" would pass a test with "in".
  return typeof key === 'string' && Object.hasOwn(members, key)
}
