import { queryOptions, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity, plural } from '../../common/format'
import { withoutDust } from '../../common/quantities'
import { host } from '../../link/page/host'
import { onChanged, queries } from '../../link/page/queries'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { type InventoryLineView, lineWithCode, looksMistyped, type SearchableLine, searchableLine } from '../inventory'

const allLines = (inventoryId: number) =>
  queryOptions({
    // A count must not make the page read all other lines again.
    queryKey: [[], 'linesOfInventory', inventoryId],
    queryFn: () => readLines(inventoryId),
    structuralSharing: false,
    // Nobody keeps them up to date once the screen is left.
    gcTime: 0,
  })

/** The first lines until all are here. Then each count and each sale, made here or elsewhere, changes its own line. */
export function useInventoryLines(inventoryId: number, firstLines: InventoryLineView[]) {
  useEffect(
    () =>
      onChanged((topic, ids) => {
        if (topic === 'inventoryLines') linesChanged(inventoryId, 'id', ids)
        // Their stock, which the next count is compared with.
        else if (topic === 'catalogue') linesChanged(inventoryId, 'productId', ids)
      }),
    [inventoryId],
  )
  const placeholderData = useMemo(() => firstLines.map(searchableLine), [firstLines])
  return useQuery({ ...allLines(inventoryId), placeholderData })
}

async function readLines(inventoryId: number): Promise<SearchableLine[]> {
  const lines: SearchableLine[] = []
  let next = await host.inventories.lines(inventoryId)
  while (next.length > 0) {
    lines.push(...next.map(searchableLine))
    next = await host.inventories.lines(inventoryId, next.at(-1)!.id)
  }
  return lines
}

async function linesChanged(inventoryId: number, key: 'id' | 'productId', ids: number[] = []): Promise<void> {
  const lines = await queries.fetchQuery(allLines(inventoryId))
  // A draft has none until it is started.
  if (lines.length === 0 && key === 'id') return queries.resetQueries({ queryKey: allLines(inventoryId).queryKey })
  const changed = new Set(ids)
  const own = lines.filter(line => changed.has(line[key])).map(({ id }) => id)
  if (own.length > 0) showLines(inventoryId, await host.inventories.linesWithIds(own))
}

/** The line as it is now, while it is shown. */
export function useInventoryLine(line: InventoryLineView): InventoryLineView {
  const { data } = useQuery({
    ...allLines(line.inventoryId),
    select: lines => lines.find(({ id }) => id === line.id),
  })
  return data ?? line
}

export async function findLine(inventoryId: number, code: string): Promise<SearchableLine | undefined> {
  return lineWithCode(await queries.ensureQueryData(allLines(inventoryId)), code)
}

const mostNamed = 8

/** What is to be looked at before the counts become the stock: whoever counts a shelf isn't kept from it. */
export async function unusualCounts(inventoryId: number): Promise<string | undefined> {
  const unusual = (await queries.ensureQueryData(allLines(inventoryId))).filter(looksMistyped)
  if (unusual.length === 0) return undefined
  const counts = unusual.map(({ label, countedQuantity, expectedQuantity: expected }) => {
    const counted = countedQuantity!
    return `${label} : ${formatQuantity(counted)} compté${plural(counted)}, ${formatQuantity(expected)} attendu${plural(expected)}`
  })
  const others = counts.splice(mostNamed).length
  return ['Une erreur de frappe ?', ...counts, others > 0 && `et ${others} de plus, sous « Écarts »`]
    .filter(Boolean)
    .join('\n')
}

/** Answers whether it was counted: nobody may have said what becomes of the count before. */
export async function countLine(line: InventoryLineView, quantity: number, stockQuantity: number): Promise<boolean> {
  const counted = line.countedQuantity
    ? await addedOrReplaced(line, quantity, stockQuantity)
    : ([quantity, stockQuantity] as const)
  if (!counted) return false
  showLines(line.inventoryId, [await host.inventories.countLine(line.id, ...counted)])
  return true
}

/** The count before was wrong, or of another place where the article lies. */
function addedOrReplaced(line: InventoryLineView, quantity: number, stockQuantity: number) {
  const both = withoutDust(line.countedQuantity! + quantity)
  return showChoiceDialog<[quantity: number, stockQuantity: number]>(
    'Déjà compté',
    [
      { label: `Remplacer par ${formatQuantity(quantity)}`, variant: 'secondary', answer: [quantity, stockQuantity] },
      { label: `Additionner : ${formatQuantity(both)}`, answer: [both, line.expectedQuantity] },
    ],
    `${line.label} : ${formatQuantity(line.countedQuantity!)}. L'article est-il rangé à deux endroits ?`,
  )
}

/** Beside the stock of that moment. */
export async function countTyped(line: InventoryLineView, typed: string): Promise<void> {
  const quantity = parseQuantityText(typed)
  if (quantity === null) throw new Error('Quantité invalide')
  await countLine(line, quantity, line.stockQuantity)
}

function showLines(inventoryId: number, changed: InventoryLineView[]): void {
  const lines = new Map(changed.map(line => [line.id, searchableLine(line)]))
  queries.setQueryData(allLines(inventoryId).queryKey, old => old?.map(line => lines.get(line.id) ?? line))
}
