/*
 * Turns the shop's details into texts for a form and back again. While they are edited all of them
 * are strings; on the way back, blank texts become null and day counts are brought within limits
 * instead of being refused. Only the logo's width, which isn't among these details, is answered
 * with a fault.
 */
import { trimmedOrNull } from '../common/trimmedOrNull'
import type { ShopInfo } from '../settings/ShopInfo'
import { narrowest, widest } from './logoPicture'

/** The shop's details as they are typed. */
export type ShopInfoForm = Record<keyof ShopInfo, string>

export function shopInfoForm(info: ShopInfo): ShopInfoForm {
  // Null becomes an empty text instead of the word "null", while a 0 stays "0".
  const texts = Object.entries(info).map(([field, value]) => [field, String(value ?? '')])
  return Object.fromEntries(texts)
}

export function shopInfoOf(form: ShopInfoForm): ShopInfo {
  const text = (field: keyof ShopInfo) => trimmedOrNull(form[field])
  // Whole numbers move to the nearest limit and anything else gives the usual count. With 1, 365
  // and 30, "400" gives 365, "-5" gives 1 and "12,5" gives 30.
  const days = (field: keyof ShopInfo, least: number, most: number, usual: number) => {
    const typed = form[field].trim()
    return /^-?\d+$/.test(typed) ? Math.min(most, Math.max(least, Number(typed))) : usual
  }
  return {
    email: text('email'),
    ncc: text('ncc'),
    rccm: text('rccm'),
    taxRegime: text('taxRegime'),
    paymentDetails: text('paymentDetails'),
    invoiceFooter: text('invoiceFooter'),
    quoteValidityDays: days('quoteValidityDays', 1, 365, 30),
    repairWarrantyDays: days('repairWarrantyDays', 0, 730, 30),
    repairAbandonDays: days('repairAbandonDays', 1, 730, 90),
    repairConditions: text('repairConditions'),
  }
}

/** None when nothing was typed: the width counts for the next logo alone. */
export function widthFault(typed: string): string | undefined {
  if (typed.trim() === '') return undefined
  if (!/^-?\d+$/.test(typed.trim())) return 'Nombre invalide'
  if (Number(typed) < narrowest) return `Min ${narrowest}px`
  return Number(typed) > widest ? `Max ${widest}px` : undefined
}
