import { useCallback, useEffect, useRef } from 'react'
import { type SearchPiece, searchPieces } from '../searchPieces'
import type { ListedProduct } from '../sellingList'

/**
 * Gives the pieces in which a list is searched. They are made while the page has nothing else to do, so that the first
 * key typed doesn't wait for them.
 */
export function useSearchPieces(products: ListedProduct[], text: 'searchText' | 'plainText'): () => SearchPiece[] {
  const known = useRef<{ products?: ListedProduct[]; pieces: SearchPiece[] }>({ pieces: [] })
  const pieces = useCallback(() => {
    const { current } = known
    if (current.products !== products) {
      known.current = { products, pieces: searchPieces(products, text, current.pieces) }
    }
    return known.current.pieces
  }, [products, text])
  useEffect(() => {
    const idle = requestIdleCallback(pieces)
    return () => cancelIdleCallback(idle)
  }, [pieces])
  return pieces
}
