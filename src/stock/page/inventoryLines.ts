import { queryOptions, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { withoutDust } from '../../common/quantities'
import { host } from '../../link/page/host'
import { onChanged, queries } from '../../link/page/queries'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import {
  hasFigureTooMany,
  type InventoryLineView,
  lineWithCode,
  type SearchableLine,
  searchableLine,
} from '../inventory'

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

/** Answers whether it was counted: it may have been mistyped, or nobody has said what becomes of the count before. */
export async function countLine(line: InventoryLineView, quantity: number, stockQuantity: number): Promise<boolean> {
  if (hasFigureTooMany(quantity, stockQuantity) && !(await isMeant(line, quantity, stockQuantity))) return false
  const counted = line.countedQuantity
    ? await addedOrReplaced(line, quantity, stockQuantity)
    : ([quantity, stockQuantity] as const)
  if (!counted) return false
  showLines(line.inventoryId, [await host.inventories.countLine(line.id, ...counted)])
  return true
}

const isMeant = ({ label }: InventoryLineView, quantity: number, stockQuantity: number) =>
  showChoiceDialog(
    'Un chiffre de trop ?',
    [
      { label: 'Corriger', variant: 'ghost' },
      { label: `Oui, ${formatQuantity(quantity)} comptés`, variant: 'secondary', answer: true },
    ],
    `${label} : ${formatQuantity(quantity)} comptés, ${formatQuantity(stockQuantity)} attendus.`,
  )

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

/** Beside the stock of that moment. Answers whether it was counted. */
export async function countTyped(line: InventoryLineView, typed: string): Promise<boolean> {
  const quantity = parseQuantityText(typed)
  return quantity !== null && countLine(line, quantity, line.stockQuantity)
}

function showLines(inventoryId: number, changed: InventoryLineView[]): void {
  const lines = new Map(changed.map(line => [line.id, searchableLine(line)]))
  queries.setQueryData(allLines(inventoryId).queryKey, old => old?.map(line => lines.get(line.id) ?? line))
}
