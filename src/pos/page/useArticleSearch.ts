import { type RefObject, useMemo, useState } from 'react'
import { flushSync } from 'react-dom'
import { chooseSaleType } from '../../cart/page/chooseSaleTypeAndAdd'
import { useCatalogue, useCatalogueSearch } from '../../catalog/page/useCatalogue'
import type { ListedProduct } from '../../catalog/sellingList'
import { isOutOfStock } from '../articleFigures'
import { addByCode, sayUnknown } from './addByCode'

export interface ArticleSearch {
  text: string
  type: (text: string) => void
  /** Adds the article whose code has been typed, or the only one that the search finds. */
  submitSearch: () => void
  /** The same for a scanned code, which never stood in the field. */
  addScannedProduct: (code: string) => void
  /** What the search finds. */
  articles: ListedProduct[]
}

const nothing = { text: '', listed: '' }

/**
 * The search field and its list. The text is taken out of the field at Enter, so that the next one doesn't join it, and
 * comes back if nothing was added and nothing new typed: selected, so that the next one replaces it. The list waits for
 * the outcome before it changes.
 */
export function useArticleSearch(categoryId: number | null, field: RefObject<HTMLInputElement | null>): ArticleSearch {
  const find = useCatalogueSearch(categoryId)
  const [{ text, listed }, setSearch] = useState(nothing)
  const articles = useMemo(() => find(listed), [find, listed])

  function type(text: string) {
    if (!isBeginOfCode(text)) return setSearch({ text, listed: text })
    setSearch(({ listed }) => ({ text, listed }))
    setTimeout(() => setSearch(now => (now.text === text ? { text, listed: text } : now)), codePause)
  }

  async function submitSearch() {
    if (!text.trim()) return
    setSearch({ text: '', listed })
    const isAdded = await addByCode(text, code => onlyOne(find(text), code))
    flushSync(() => setSearch(now => (now.text ? now : isAdded ? nothing : { text, listed: text })))
    if (isAdded) field.current?.focus()
    else if (field.current?.value === text) field.current.select()
  }
  async function addScannedProduct(code: string) {
    if (await addByCode(code, sayUnknown)) setSearch(now => (now.text === text ? nothing : now))
  }
  return { text, type, submitSearch, addScannedProduct, articles }
}

/** Figures mostly begin a code: nothing is looked for before they pause, or each one that a scanner types would be. */
const isBeginOfCode = (text: string) => /^\d+$/.test(text)

/** In milliseconds: more than a scanner's from key to key, and less than anybody notices. */
const codePause = 60

/** One that can't be sold stays in the list, which says why. While the catalogue is being read, there may be others. */
function onlyOne([only, ...others]: ListedProduct[], code: string) {
  if (!only || others.length > 0) return isBarcode(code) ? sayUnknown(code) : undefined
  return useCatalogue.getState().isComplete && !isOutOfStock(only.bundle) ? chooseSaleType(only.bundle) : undefined
}

/** Shorter ones are typed for a name or a part of it. */
const isBarcode = (code: string) => /^\d{8,}$/.test(code)
