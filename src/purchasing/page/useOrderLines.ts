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
  }

export interface LineEdit {
  isLeftOut?: boolean
  /** The quantity, and how it was written. */
  quantity?: number
  quantityText?: string
}

/** Every sale would change them under the user's hands: they are read once. */
const readOnce = { staleTime: 'static', gcTime: 0 } as const

const firstFor = (days: number) =>
  queryOptions({
    queryKey: [[], 'firstSuggestions', days],
    queryFn: () => host.orderSuggestions.firstSuggestions(days),
    ...readOnce,
  })
const suggestionsFor = (days: number) =>
  queryOptions({
    queryKey: [[], 'orderSuggestions', days],
    queryFn: async () => decode(await host.orderSuggestions.packedSuggestions(days)) as OrderSuggestion[],
    ...readOnce,
  })

/**
 * The lines of a new order: those added by hand, then those suggested for so many days. What the user has changed lies
 * over them, until other days are asked for.
 */
export function useOrderLines() {
  const [days, setDays] = useState(15)
  const [added, setAdded] = useState<OrderLineDraft[]>([])
  const [edits, setEdits] = useState<Record<number, LineEdit>>({})
  // Asked for before the page is drawn: it takes the host a moment.
  usePrefetchQuery(firstFor(days))
  usePrefetchQuery(suggestionsFor(days))
  const { data: first } = useQuery(firstFor(days))
  const suggestions = useQuery({ ...suggestionsFor(days), placeholderData: first?.lines })
  const proposed = useMemo(() => {
    const byHand = new Set(added.map(({ productId }) => productId))
    const suggested: OrderLineDraft[] = suggestions.data ?? []
    if (added.length === 0) return suggested
    const withNeed = (line: OrderLineDraft) => {
      const suggestion = line.isEarly && suggested.find(({ productId }) => productId === line.productId)
      return suggestion ? { ...line, quantity: suggestion.quantity } : line
    }
    return [...added.map(withNeed), ...suggested.filter(({ productId }) => !byHand.has(productId))]
  }, [added, suggestions.data])
  const isTouched = added.length > 0 || Object.keys(edits).length > 0
  const lines = useMemo(() => {
    const edited = (line: OrderLineDraft) => (edits[line.productId] ? { ...line, ...edits[line.productId] } : line)
    return isTouched ? proposed.map(edited) : proposed
  }, [proposed, edits, isTouched])

  const edit = useCallback(
    (productId: number, edit: LineEdit) =>
      setEdits(edits => ({ ...edits, [productId]: { ...edits[productId], ...edit } })),
    [],
  )
  function add({ product }: ProductBundle, unitCost: number) {
    if (proposed.some(({ productId }) => productId === product.id)) return edit(product.id, { isLeftOut: false })
    const isEarly = suggestions.isPending || suggestions.isPlaceholderData
    const line = { ...unneeded, productId: product.id, productName: product.name, unitCost, quantity: 1, isEarly }
    // Scanned twice in a row, it may have come meanwhile.
    setAdded(added => (added.some(({ productId }) => productId === product.id) ? added : [line, ...added]))
  }
  function coverDays(wanted: number) {
    if (wanted === days) return
    setDays(wanted)
    setEdits(edits => Object.fromEntries(added.map(({ productId }) => [productId, edits[productId] ?? {}])))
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
    isTouched,
  }
}

/** What the figures say of an article that only the user wants. */
const unneeded = { stock: 0, monthlySales: 0, pending: 0, requested: 0, lastSupplierId: null, isAddedByHand: true }
