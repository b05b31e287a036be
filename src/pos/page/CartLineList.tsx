import { useEffect, useRef } from 'react'
import type { CartLine } from '../../cart/Cart'
import { usePriceTypes } from '../../catalog/page/useCatalogue'
import { CartLineRow } from './CartLineRow'

export function CartLineList({ items }: { items: CartLine[] }) {
  const list = useRef<HTMLUListElement>(null)
  const hasPriceChoice = usePriceTypes().length > 1
  useLastChangeInView(list, items)
  const keys = keysOf(items)
  return (
    <ul ref={list} className="min-h-0 flex-1 overflow-y-auto border-t border-card flat:overflow-visible">
      {items.map((line, index) => (
        <CartLineRow key={keys[index]} line={line} index={index} hasPriceChoice={hasPriceChoice} />
      ))}
    </ul>
  )
}

/** A line keeps its row, and its buttons, when one above it goes. Two lines may have become alike. */
function keysOf(items: CartLine[]): string[] {
  const seen = new Map<string, number>()
  return items.map(({ productId, variantId, priceTypeId, notes }) => {
    const article = [productId, variantId, priceTypeId, notes].join()
    const count = seen.get(article) ?? 0
    seen.set(article, count + 1)
    return `${article} ${count}`
  })
}

/** The article just scanned may lie below what is in sight. */
function useLastChangeInView(list: React.RefObject<HTMLUListElement | null>, items: CartLine[]): void {
  const before = useRef(items)
  useEffect(() => {
    const old = before.current
    before.current = items
    const changed = items.findLastIndex((line, index) => line !== old[index])
    if (items.length >= old.length) list.current?.children[changed]?.scrollIntoView({ block: 'nearest' })
  }, [list, items])
}
