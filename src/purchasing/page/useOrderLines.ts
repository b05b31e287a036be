import { queryOptions, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import { useCallback, useMemo, useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host } from '../../link/page/host'
import { decode } from '../../link/protocol'
import type { OrderSuggestion } from '../host/OrderSuggestions'

/** A suggested line as it came, or one like it, with what the user has made of it. */
export type OrderLineDraft = OrderSuggestion &
  LineEdit & {
    isAddedByHand?: boolean
    /** Added before all suggestions were here: it takes the quantity of its own. */
    isEarly?: boolean
    /** The shop needs it no more, but the user has changed it. */
    isKept?: boolean
  }

export interface LineEdit {
  isLeftOut?: boolean
  /** Scanned or searched for: wanted, whatever the page shows of what is proposed. */
  isSought?: boolean
  /** The quantity, and how it was written. */
  quantity?: number
  quantityText?: string
}

interface EditedLine {
  line: OrderLineDraft
  edit: LineEdit
}

/** What the user has made of the lines. */
export interface EnteredOrderLines {
  days: number
  added: OrderLineDraft[]
  edited: Map<number, EditedLine>
}

const firstFor = (days: number) =>
  queryOptions({
    queryKey: [[], 'firstSuggestions', days],
    queryFn: () => host.orderSuggestions.firstSuggestions(days),
    staleTime: 'static',
    gcTime: 0,
  })

/** Read again after orders and receptions: sales would change them under the user's hands. */
const suggestionsFor = (days: number) =>
  queryOptions({
    queryKey: [['supplierOrders', 'purchases'], 'orderSuggestions', days],
    queryFn: async () => decode(await host.orderSuggestions.packedSuggestions(days)) as OrderSuggestion[],
    gcTime: 0,
  })

/**
 * The lines of a new order: those added by hand, then those suggested for so many days. What the user has made of them
 * stays, whatever is suggested next.
 */
export function useOrderLines(entered: EnteredOrderLines = { days: 15, added: [], edited: new Map() }) {
  const [days, coverDays] = useState(entered.days)
  const [added, setAdded] = useState(entered.added)
  const [edited, setEdited] = useState(entered.edited)
  /** Sent to the host, whose answer may be lost: what is sent again must be the same order. */
  const [isSent, setSent] = useState(false)
  // Asked for before the page is drawn: it takes the host a moment.
  usePrefetchQuery(firstFor(days))
  usePrefetchQuery(suggestionsFor(days))
  const { data: first } = useQuery(firstFor(days))
  const suggestions = useQuery({
    ...suggestionsFor(days),
    enabled: !isSent,
    // After a sale that covered the page, what it showed before.
    placeholderData: (before, query) => (query?.queryKey[2] === days ? before : first?.lines),
  })
  const isWhole = suggestions.isSuccess && !suggestions.isPlaceholderData
  const proposed = useMemo(() => {
    const suggested: OrderLineDraft[] = suggestions.data ?? []
    if (added.length === 0 && edited.size === 0) return suggested
    const withNeed = (line: OrderLineDraft) => {
      const suggestion = line.isEarly && suggested.find(({ productId }) => productId === line.productId)
      return suggestion ? { ...line, quantity: suggestion.quantity } : line
    }
    const byHand = new Set(added.map(({ productId }) => productId))
    const others = suggested.filter(({ productId }) => !byHand.has(productId))
    const listed = new Set([...byHand, ...others.map(({ productId }) => productId)])
    const kept = [...edited.values()].filter(({ line }) => !listed.has(line.productId))
    for (const { line } of kept) others.push({ ...line, isKept: isWhole })
    if (kept.length > 0) others.sort((a, b) => (a.productName < b.productName ? -1 : 1))
    return [...added.map(withNeed), ...others]
  }, [added, edited, suggestions.data, isWhole])
  const lines = useMemo(() => {
    const withEdit = (line: OrderLineDraft) => {
      const known = edited.get(line.productId)
      return known ? { ...line, ...known.edit } : line
    }
    return edited.size > 0 ? proposed.map(withEdit) : proposed
  }, [proposed, edited])

  const edit = useCallback(
    (line: OrderLineDraft, edit: LineEdit) =>
      setEdited(edited => {
        const before = edited.get(line.productId)?.edit
        return new Map(edited).set(line.productId, { line, edit: { ...before, ...edit } })
      }),
    [],
  )
  function add({ product }: ProductBundle, unitCost: number) {
    const known = proposed.find(({ productId }) => productId === product.id)
    if (known) return edit(known, { isLeftOut: false, isSought: true })
    const line = {
      ...unneeded,
      productId: product.id,
      productName: product.name,
      unitCost,
      quantity: 1,
      isEarly: !isWhole,
    }
    // Scanned twice in a row, it may have come meanwhile.
    setAdded(added => (added.some(({ productId }) => productId === product.id) ? added : [line, ...added]))
  }
  return {
    days,
    coverDays,
    lines,
    /** What all lines come to, while only the first are here. */
    expected: suggestions.isPlaceholderData ? first : undefined,
    edit,
    add,
    suggestions,
    setSent,
    /** Nothing would be lost while it is false. */
    entered: (added.length > 0 || edited.size > 0) && { days, added, edited },
  }
}

/** What the figures say of an article that only the user wants. */
const unneeded = { stock: 0, monthlySales: 0, pending: 0, requested: 0, lastSupplierId: null, isAddedByHand: true }
