import { type RefObject, useEffect, useRef } from 'react'
import type { CartLine } from '../../cart/Cart'
import { quoteService } from '../../catalog/houseArticles'
import { usePriceTypes } from '../../catalog/page/useCatalogue'
import { useRestaurantMode } from '../../restaurant/page/useRestaurantSettings'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { CartLineRow } from './CartLineRow'

export function CartLineList({ items }: { items: CartLine[] }) {
  const list = useRef<HTMLUListElement>(null)
  const hasPriceChoice = usePriceTypes().length > 1
  const isRestaurant = useRestaurantMode()
  useLastChangeInView(list, items)
  const keys = keysOf(items)
  return (
    <ul
      ref={list}
      onKeyDown={moveWithArrows}
      className="min-h-0 flex-[1_1_73px] overflow-y-auto border-t border-card flat:overflow-visible"
    >
      {items.map((line, index) => (
        <CartLineRow
          key={keys[index]}
          line={line}
          index={index}
          hasPriceChoice={hasPriceChoice && line.sku !== quoteService.sku}
          isRestaurant={isRestaurant}
        />
      ))}
    </ul>
  )
}

/** A line keeps its row, and the focus in it, when one above it goes and when its price or note changes. */
function keysOf(items: CartLine[]): string[] {
  const seen = new Map<string, number>()
  return items.map(({ productId, variantId }) => {
    const article = [productId, variantId].join()
    const count = seen.get(article) ?? 0
    seen.set(article, count + 1)
    return `${article} ${count}`
  })
}

/** The article just scanned may lie below what is in sight, and what is said about it takes some of that away. */
function useLastChangeInView(list: RefObject<HTMLUListElement | null>, items: CartLine[]): void {
  const before = useRef(items)
  const row = useRef<Element>(null)

  useEffect(() => {
    const old = before.current
    before.current = items
    const changed = items.findLastIndex((line, index) => line !== old[index])
    if (items.length < old.length || changed < 0) return
    row.current = list.current?.children[changed] ?? null
    bringIntoView(row.current)
  }, [list, items])
  useEffect(() => {
    const observer = new ResizeObserver(() => bringIntoView(row.current))
    observer.observe(list.current as Element)
    return () => observer.disconnect()
  }, [list])
}

const bringIntoView = (row: Element | null) => row?.scrollIntoView({ block: 'nearest' })
