import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import type { InventoryLineView } from '../inventory'
import { CountLineDialog } from './CountLineDialog'
import { findLine } from './inventoryLines'

/** Asks how many there are, then the same of the article that was scanned next, and so on. */
export async function countLines(line: InventoryLineView): Promise<void> {
  const nextCode = await showDialog<string>(close => <CountLineDialog line={line} close={close} />)
  if (nextCode) countScanned(line.inventoryId, nextCode)
}

export async function countScanned(inventoryId: number, code: string): Promise<void> {
  const line = await findLine(inventoryId, code)
  if (line) countLines(line)
  else showToast(`Code inconnu : ${code}`, { tone: 'err' })
}
