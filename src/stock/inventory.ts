import { matchesSearch, searchableText, searchWords } from '../common/foldSearchText'
import type { InventoryItem } from '../data/db/tables'

/** One line to count: a product, or one variant of it. */
export interface InventoryLineView
  extends Pick<
    InventoryItem,
    'id' | 'inventoryId' | 'productId' | 'expectedQuantity' | 'countedQuantity' | 'difference'
  > {
  /** As it is now; a count is compared with that of its moment. */
  stockQuantity: number
  label: string
  sku: string
  barcode: string | null
}

/** With what its search looks through, folded once. */
export type SearchableLine = InventoryLineView & { searchText: string }

export function searchableLine(line: InventoryLineView): SearchableLine {
  return { ...line, searchText: searchableText([line.label], [line.sku, line.barcode]) }
}

const lineFilters = {
  all: () => true,
  pending: (line: InventoryLineView) => line.countedQuantity === null,
  counted: (line: InventoryLineView) => line.countedQuantity !== null,
  difference: (line: InventoryLineView) => Boolean(line.difference),
}
export type LineFilter = keyof typeof lineFilters

export function filteredLines(lines: SearchableLine[], search: string, filter: LineFilter): SearchableLine[] {
  const words = searchWords(search)
  return lines.filter(line => matchesSearch(line.searchText, words) && lineFilters[filter](line))
}

/** By barcode, else by SKU in any case. */
export function lineWithCode(lines: SearchableLine[], code: string): SearchableLine | undefined {
  const sku = code.toLowerCase()
  return lines.find(({ barcode }) => barcode === code) ?? lines.find(line => line.sku.toLowerCase() === sku)
}

const fewPieces = 20

/**
 * A figure too many makes ten times as much of it, one that is missing a tenth. Of what wasn't in stock, any quantity may
 * come, and an empty shelf is seen at once.
 */
export function looksMistyped({
  countedQuantity: counted,
  expectedQuantity: expected,
}: Pick<InventoryLineView, 'countedQuantity' | 'expectedQuantity'>): boolean {
  if (!counted || expected <= 0) return false
  const more = Math.max(counted, expected)
  return more >= fewPieces && more >= 10 * Math.min(counted, expected)
}

export interface InventorySummary {
  total: number
  counted: number
  differences: number
  /** From 0 to 1. */
  progress: number
}
