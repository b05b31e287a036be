import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { host, onChanged, queries } from '../../app/page/host'
import { type InventoryLineView, lineWithCode, type SearchableLine, searchableLine } from '../inventory'

/** It begins with no topic: a count must not make the page read all other lines again. */
const queryKey = (inventoryId: number) => ['linesOfInventory', inventoryId]

/** Read once; then each count, made here or on another page, changes its own line. */
export function useInventoryLines(inventoryId: number) {
  useEffect(() => onChanged((topic, ids) => topic === 'inventoryLines' && readLines(inventoryId, ids)), [inventoryId])
  return useQuery({
    queryKey: queryKey(inventoryId),
    queryFn: async () => (await host.inventories.lines(inventoryId)).map(searchableLine),
    structuralSharing: false,
    // Nobody keeps them up to date once the screen is left.
    gcTime: 0,
  })
}

async function readLines(inventoryId: number, ids: number[] | undefined): Promise<void> {
  if (ids) for (const line of await host.inventories.linesWithIds(ids)) showLine(line)
  // Some inventory has started: its page had no line yet.
  else if (!knownLines(inventoryId).length) await queries.resetQueries({ queryKey: queryKey(inventoryId) })
}

export async function countLine(lineId: number, quantity: number): Promise<void> {
  showLine(await host.inventories.countLine(lineId, quantity))
}

function showLine(line: InventoryLineView): void {
  queries.setQueryData<SearchableLine[]>(queryKey(line.inventoryId), lines =>
    lines?.map(old => (old.id === line.id ? searchableLine(line) : old)),
  )
}

export function findLine(inventoryId: number, code: string): SearchableLine | undefined {
  return lineWithCode(knownLines(inventoryId), code)
}

const knownLines = (inventoryId: number) => queries.getQueryData<SearchableLine[]>(queryKey(inventoryId)) ?? []
