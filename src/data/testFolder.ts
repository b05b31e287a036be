import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'

/** For tests: a new folder, which goes with the test; with the file when its `afterAll` is given. */
export function testFolder(whenDone: (clean: () => void) => void = onTestFinished): string {
  const folder = mkdtempSync(join(tmpdir(), 'korvalo-'))
  whenDone(() => rmSync(folder, { recursive: true }))
  return folder
}
