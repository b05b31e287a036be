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

async function linesChanged(inventoryId: number, ids: number[] | undefined): Promise<void> {
  const lines = await queries.fetchQuery(allLines(inventoryId))
  if (ids) for (const line of await host.inventories.linesWithIds(ids)) showLine(line)
  // Some inventory has started: its page had no line yet.
  else if (lines.length === 0) await queries.resetQueries({ queryKey: allLines(inventoryId).queryKey })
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
