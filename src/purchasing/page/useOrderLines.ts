import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo, useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { decode } from '../../link/protocol'
import type { OrderSuggestion } from '../host/OrderSuggestions'

export interface OrderLineDraft {
  productId: number
  productName: string
  unitCost: number
  /** None for a line that was added by hand. */
  suggestion?: OrderSuggestion
  quantity: string
  picked: boolean
}

export type LineEdit = Partial<Pick<OrderLineDraft, 'quantity' | 'picked'>>

export const quantityOf = ({ quantity }: OrderLineDraft) => parseQuantityText(quantity) ?? 0

/**
 * The lines of a new order: those added by hand, then those suggested for so many days. What the user has changed lies
 * over them, until other days are asked for.
 */
export function useOrderLines() {
  const [days, setDays] = useState(15)
  const [added, setAdded] = useState<OrderLineDraft[]>([])
  const [edits, setEdits] = useState<Record<number, LineEdit>>({})
  // Every sale would change them under the user's hands: they are read once.
  const suggestions = useQuery({
    queryKey: [[], 'orderSuggestions', days],
    queryFn: async () => decode(await host.orderSuggestions.packedSuggestions(days)) as OrderSuggestion[],
    gcTime: 0,
  })
  const proposed = useMemo(() => {
    const byHand = new Set(added.map(({ productId }) => productId))
    const suggested = suggestions.data?.filter(({ productId }) => !byHand.has(productId)) ?? []
    return [...added, ...suggested.map(suggestedLine)]
  }, [added, suggestions.data])
  const lines = useMemo(
    () => proposed.map(line => (edits[line.productId] ? { ...line, ...edits[line.productId] } : line)),
    [proposed, edits],
  )

  const edit = useCallback(
    (productId: number, edit: LineEdit) =>
      setEdits(edits => ({ ...edits, [productId]: { ...edits[productId], ...edit } })),
    [],
  )
  function add({ product }: ProductBundle, unitCost: number) {
    if (proposed.some(({ productId }) => productId === product.id)) return edit(product.id, { picked: true })
    const line = { productId: product.id, productName: product.name, unitCost, quantity: '1', picked: true }
    // Scanned twice in a row, it may have come meanwhile.
    setAdded(added => (added.some(({ productId }) => productId === product.id) ? added : [line, ...added]))
  }
  function coverDays(days: number) {
    setDays(days)
    setEdits(edits => Object.fromEntries(added.map(({ productId }) => [productId, edits[productId] ?? {}])))
  }
  return {
    days,
    coverDays,
    lines,
    edit,
    add,
    suggestions,
    isTouched: added.length > 0 || Object.keys(edits).length > 0,
  }
}

const suggestedLine = (suggestion: OrderSuggestion): OrderLineDraft => ({
  productId: suggestion.productId,
  productName: suggestion.productName,
  unitCost: suggestion.unitCost,
  suggestion,
  quantity: formatQuantity(suggestion.quantity),
  picked: true,
})
