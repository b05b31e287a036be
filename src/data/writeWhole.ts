import { rmSync, writeFileSync } from 'node:fs'

/** What the disk has no room for leaves nothing there: half a file would take the room that the next sale needs. */
export function writeWhole(file: string, content: Uint8Array | string, options?: { flush: boolean }): void {
  try {
    writeFileSync(file, content, options)
  } catch (error) {
    rmSync(file, { force: true })
    throw error
  }
}
