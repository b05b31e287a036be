import { amountFieldText, parseQuantityText, readAmountField } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { differing } from '../../ui/useForm'
import { clientNameOf, type QuoteDetails, type QuoteDraft, type QuoteDraftLine } from '../Quote'

/** A line of the quote, as its fields show it. */
export interface QuoteEditorLine {
  key: number
  productId: number | null
  description: string
  quantity: string
  unitPrice: string
  taxRate: number
}

/** Above those of lines that have outlasted a reload. */
let lastKey = Date.now()

export function newLine(line: Partial<QuoteDraftLine> = {}): QuoteEditorLine {
  const { productId = null, description = '', quantity = 1, unitPrice, taxRate = 0 } = line
  return {
    key: ++lastKey,
    productId,
    description,
    quantity: formatQuantity(quantity),
    unitPrice: unitPrice === undefined ? '' : amountFieldText(unitPrice),
    taxRate,
  }
}

export const readLine = ({ productId, description, quantity, unitPrice, taxRate }: QuoteEditorLine) =>
  ({
    productId,
    description: description.trim(),
    quantity: parseQuantityText(quantity) ?? 0,
    unitPrice: readAmountField(unitPrice),
    taxRate,
  }) satisfies QuoteDraftLine

/** One more of a product that is there already. */
export const withOneMore = (line: QuoteEditorLine): QuoteEditorLine => ({
  ...line,
  quantity: formatQuantity((parseQuantityText(line.quantity) ?? 0) + 1),
})

export function openedForm(details?: QuoteDetails) {
  const quote = details?.quote
  return {
    customerId: quote?.customerId ?? null,
    customerName: details ? clientNameOf(details) : '',
    validUntil: quote?.validUntil ?? undefined,
    // Read again, a stored line is the same one: the cursor may stand in it.
    lines: details?.items.map(item => ({ ...newLine(item), key: -item.id })) ?? [],
    discount: quote && quote.discountAmount > 0 ? amountFieldText(Math.round(quote.discountAmount)) : '',
    notes: quote?.notes ?? '',
  }
}
export type QuoteForm = ReturnType<typeof openedForm>

/** Only what the user has changed is written: the rest may have changed elsewhere meanwhile. */
export const draftChanges = (form: QuoteForm, opened: QuoteForm): Partial<QuoteDraft> =>
  differing(buildDraft(form), buildDraft(opened), ['customerId', 'customerName'])

export function buildDraft({ customerId, customerName, validUntil, lines, discount, notes }: QuoteForm): QuoteDraft {
  return {
    customerId,
    customerName,
    lines: lines.map(readLine),
    discountAmount: readAmountField(discount),
    validUntil: validUntil ?? null,
    notes,
  }
}
