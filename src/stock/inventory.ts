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

/** A figure typed twice, or one too many, makes ten times as much of it. Of what wasn't in stock, any quantity may come. */
export const hasFigureTooMany = ({
  countedQuantity: counted,
  expectedQuantity: expected,
}: Pick<InventoryLineView, 'countedQuantity' | 'expectedQuantity'>) =>
  counted !== null && expected > 0 && counted >= fewPieces && counted >= 10 * expected

export interface InventorySummary {
  total: number
  counted: number
  differences: number
  /** From 0 to 1. */
  progress: number
}
