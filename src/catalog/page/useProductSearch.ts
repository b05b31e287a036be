import { useCallback, useEffect, useMemo, useRef } from 'react'
import { findOnwards, type SearchPiece, searchPieces } from '../searchPieces'
import type { ListedProduct } from '../sellingList'

/** What the page before has made serves this one, as far as both list the same. */
let latest: SearchPiece[] = []

/**
 * Gives what finds the products of a list that hold all words. What it takes is made while the page has nothing else to
 * do, so that the first key typed doesn't wait for it.
 */
export function useProductSearch(products: ListedProduct[]): (words: string[]) => ListedProduct[] {
  const known = useRef<{ products?: ListedProduct[]; pieces: SearchPiece[] }>({ pieces: latest })
  const pieces = useCallback(() => {
    const { current } = known
    if (current.products !== products) {
      known.current = { products, pieces: searchPieces(products, current.pieces) }
      latest = known.current.pieces
    }
    return known.current.pieces
  }, [products])
  useEffect(() => {
    const idle = requestIdleCallback(pieces)
    return () => cancelIdleCallback(idle)
  }, [pieces])
  return useMemo(() => findOnwards(pieces), [pieces])
}
