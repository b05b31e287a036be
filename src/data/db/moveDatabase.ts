import { copyFileSync, existsSync, renameSync, rmSync } from 'node:fs'

/** SQLite may have left these beside the file: without them it lacks the last changes, and another file would get them. */
const endings = ['', '-journal', '-wal', '-shm']

/** Moves a database that nobody has open: all that belongs to it or, when that fails, nothing. */
export function moveDatabase(from: string, to: string): void {
  const moved: string[] = []
  try {
    for (const ending of endings) {
      if (!existsSync(from + ending)) continue
      moveFile(from + ending, to + ending)
      moved.push(ending)
    }
  } catch (error) {
    for (const ending of moved) moveFile(to + ending, from + ending)
    throw error
  }
}

/** Another disk can't be renamed to. */
function moveFile(from: string, to: string): void {
  try {
    renameSync(from, to)
  } catch {
    try {
      copyFileSync(from, to)
    } catch (error) {
      rmSync(to, { force: true })
      throw error
    }
    rmSync(from)
  }
}

export function deleteDatabase(file: string): void {
  for (const ending of endings) rmSync(file + ending, { force: true })
}
