/*
 * Checks with a faked clock that a kept PDF is found by its id before 24 hours are over, and that
 * its entry and its file are both gone once they are.
 */
import { mkdtempSync, readdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { Background } from '../../app/host/Background'
import { PdfDocuments } from './PdfDocuments'

test('a document can be opened for a day, and doesn’t fill the disk after that', () => {
  vi.useFakeTimers()
  const temporary = mkdtempSync(join(tmpdir(), 'korvalo-'))
  const documents = new PdfDocuments({} as Background, temporary)
  const { id } = documents.keep(new Uint8Array(3), 'Devis')
  vi.advanceTimersByTime(23 * 3600_000)
  expect(documents.fileOf(id)).toMatchObject({ name: 'Devis.pdf' })
  // Together with the 23 hours above this makes exactly `keptFor`, when the timer fires.
  vi.advanceTimersByTime(3600_000)
  expect([documents.fileOf(id), readdirSync(join(temporary, 'documents'))]).toEqual([undefined, []])
  vi.useRealTimers()
})
