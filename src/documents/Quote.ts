import { lineSubtotal } from '../cart/Cart'
import { amountTolerance, sum } from '../common/amounts'
import { startOfDay } from '../common/days'
import { formatDate, formatMoney, formatQuantity } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Customer, Quote, QuoteItem, Sale } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'
import type { CommercialDocument } from './CommercialDocument'

export type QuoteStatus = Quote['status']
export const QuoteStatus: Record<QuoteStatus, { label: string; tone: OvTone; message: string }> = {
  draft: { label: 'Brouillon', tone: 'neutral', message: 'Brouillon' },
  sent: { label: 'Envoyé', tone: 'info', message: 'Envoyé' },
  accepted: { label: 'Accepté', tone: 'ok', message: 'Accepté' },
  refused: { label: 'Refusé', tone: 'err', message: 'Refusé' },
  cancelled: { label: 'Annulé', tone: 'err', message: 'Annulé' },
  selling: { label: 'À encaisser', tone: 'warn', message: 'Transformé en vente' },
  converted: { label: 'Vendu', tone: 'brand', message: 'Transformé en vente' },
}

export interface QuoteDetails {
  quote: Quote
  /** In their order; none in lists. */
  items: QuoteItem[]
  customer: Customer | null
  /** What it became; none in lists. */
  sale?: Pick<Sale, 'reference' | 'total'> | null
}

export interface QuoteDraftLine {
  /** None for a free line: transport, installation. */
  productId: number | null
  description: string
  quantity: number
  /** Without tax. */
  unitPrice: number
  /** In percent. */
  taxRate: number
}

/** A quote as the user has written it. */
export interface QuoteDraft {
  customerId: number | null
  /** Of a client without a record. */
  customerName: string
  lines: QuoteDraftLine[]
  discountAmount: number
  validUntil: Date | null
  notes: string
}

/** What has been written of a quote so far. */
export const draftOf = (details?: QuoteDetails): QuoteDraft => ({
  customerId: details?.quote.customerId ?? null,
  customerName: details?.quote.customerName ?? '',
  lines: details?.items ?? [],
  discountAmount: details?.quote.discountAmount ?? 0,
  validUntil: details?.quote.validUntil ?? null,
  notes: details?.quote.notes ?? '',
})

/** Nothing changes any more in a quote that was given up, sold, or has gone to the till. */
export const isFinal = ({ status }: Pick<Quote, 'status'>) =>
  status === 'selling' || status === 'converted' || status === 'cancelled'

/** Until its sale is recorded, it can go to the till again. */
export const canBeSold = ({ status }: Pick<Quote, 'status'>) =>
  status !== 'converted' && status !== 'cancelled' && status !== 'refused'

/** From the day after its last one, unless the client has answered. */
export const isExpired = ({ validUntil, status }: Quote, now = new Date()) =>
  validUntil !== null && validUntil < startOfDay(now) && (status === 'draft' || status === 'sent')

/** What its badge says. A word that isn't known counts as a draft. */
export const quoteLook = (quote: Quote): { label: string; tone: OvTone } =>
  isExpired(quote) ? { label: 'Expiré', tone: 'warn' } : (QuoteStatus[quote.status] ?? QuoteStatus.draft)

export const clientNameOf = ({ customer, quote }: Pick<QuoteDetails, 'customer' | 'quote'>) =>
  customer?.name ?? quote.customerName ?? 'Client'

/** At the till, the client may have taken only a part of it. */
export function soldText({ sale, quote: { total } }: QuoteDetails): string | undefined {
  if (!sale) return undefined
  const isOtherwise = Math.abs(sale.total - total) > amountTolerance
  return `Ticket ${sale.reference}${isOtherwise ? ` : ${formatMoney(sale.total)} au lieu de ${formatMoney(total)}` : ''}`
}

/** The tax of all lines is rounded once. */
export function quoteTotals({ lines, discountAmount }: Pick<QuoteDraft, 'lines' | 'discountAmount'>) {
  const subtotal = sum(lines.map(lineSubtotal))
  const taxAmount = roundHalfAway(sum(lines.map(line => (lineSubtotal(line) * line.taxRate) / 100)))
  return { subtotal, taxAmount, discountAmount, total: subtotal + taxAmount - discountAmount }
}

/** What keeps it from being saved; none when nothing does. */
export function validateDraft({ lines, discountAmount, customerId, customerName }: QuoteDraft): string | undefined {
  if (!lines.every(({ description }) => description.trim())) return 'Chaque ligne doit avoir une désignation'
  if (lines.length === 0) return 'Ajoutez au moins une ligne'
  if (!lines.every(({ quantity, unitPrice }) => quantity > 0 && unitPrice >= 0)) return 'Quantité ou prix invalide'
  if (quoteTotals({ lines, discountAmount }).total < 0) return 'La remise dépasse le total du devis'
  if (customerId === null && !customerName.trim()) return 'Indiquez le client'
}

export function quoteDocument(details: QuoteDetails, kind: 'quote' | 'proforma'): CommercialDocument {
  const { quote, items, customer } = details
  const { reference, createdAt, subtotal, discountAmount, taxAmount, total, validUntil, notes } = quote
  return {
    kind,
    number: reference,
    date: createdAt,
    clientName: clientNameOf(details),
    clientAddress: customer?.address,
    clientPhone: customer?.phone,
    clientTaxId: customer?.taxId,
    lines: items,
    subtotal,
    discount: discountAmount,
    taxAmount,
    total,
    validUntil,
    notes,
  }
}

/** The stars make WhatsApp write bold. */
export function quoteWhatsAppText(details: QuoteDetails, shopName: string): string {
  const { reference, createdAt, discountAmount, taxAmount, total, validUntil } = details.quote
  return [
    `*${shopName}*`,
    `Devis ${reference} du ${formatDate(createdAt)}`,
    `Pour : ${clientNameOf(details)}`,
    '',
    ...details.items.map(
      item => `${formatQuantity(item.quantity)} × ${item.description} : ${formatMoney(lineSubtotal(item))}`,
    ),
    '',
    ...(discountAmount > 0 ? [`Remise : -${formatMoney(discountAmount)}`] : []),
    ...(taxAmount > 0 ? [`TVA : ${formatMoney(taxAmount)}`] : []),
    `*Total : ${formatMoney(total)}*`,
    ...(validUntil ? [`Valable jusqu'au ${formatDate(validUntil)}`] : []),
    '',
    "N'hésitez pas à nous contacter pour valider ce devis. 🙏",
  ].join('\n')
}
