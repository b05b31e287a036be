import { randomUUID } from 'node:crypto'
import type { HostFile } from './HostFile'

/** Long enough for a page to begin with it. */
const offeredFor = 60_000

const offered = new Map<string, HostFile>()

/** Lets the page that has asked for a file read it over HTTP, where nobody knows who is signed in: under an id that doesn't last. */
export function offerFile(file: HostFile): string {
  const id = randomUUID()
  offered.set(id, file)
  setTimeout(() => offered.delete(id), offeredFor).unref()
  return id
}

export const offeredFile = (id: string) => offered.get(id)
