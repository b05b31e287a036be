import { queryOptions, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo } from 'react'
import { host, onChanged, queries } from '../../link/page/host'
import { type InventoryLineView, lineWithCode, type SearchableLine, searchableLine } from '../inventory'

const allLines = (inventoryId: number) =>
  queryOptions({
    // A count must not make the page read all other lines again.
    queryKey: [[], 'linesOfInventory', inventoryId],
    queryFn: () => readLines(inventoryId),
    structuralSharing: false,
    // Nobody keeps them up to date once the screen is left.
    gcTime: 0,
  })

/** The first lines until all are here. Then each count, made here or on another page, changes its own line. */
export function useInventoryLines(inventoryId: number, firstLines: InventoryLineView[]) {
  useEffect(
    () => onChanged((topic, ids) => topic === 'inventoryLines' && linesChanged(inventoryId, ids)),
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

async function linesChanged(inventoryId: number, ids: number[] = []): Promise<void> {
  const lines = await queries.fetchQuery(allLines(inventoryId))
  // A draft has none until it is started.
  if (lines.length === 0) return queries.resetQueries({ queryKey: allLines(inventoryId).queryKey })
  const own = new Set(lines.map(({ id }) => id))
  const changed = ids.filter(id => own.has(id))
  if (changed.length > 0) for (const line of await host.inventories.linesWithIds(changed)) showLine(line)
}

export async function findLine(inventoryId: number, code: string): Promise<SearchableLine | undefined> {
  return lineWithCode(await queries.ensureQueryData(allLines(inventoryId)), code)
}

export async function countLine(lineId: number, quantity: number): Promise<void> {
  showLine(await host.inventories.countLine(lineId, quantity))
}

function showLine(line: InventoryLineView): void {
  queries.setQueryData(allLines(line.inventoryId).queryKey, lines =>
    lines?.map(old => (old.id === line.id ? searchableLine(line) : old)),
  )
}
