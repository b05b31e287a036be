/*
 * Fetches a document from a real server, to check the header that carries a name with an accent, a
 * space and an apostrophe.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { testFolder } from '../../data/testFolder'
import type { FileRoutes } from './files'
import { startServer } from './startServer'

test('a document keeps its name, whatever signs are in it', async () => {
  const path = join(testFolder(), 'document')
  writeFileSync(path, '%PDF-')
  const documents = () => ({ path, type: 'application/pdf', name: "Relevé N'Guessan.pdf" })
  // With port 0 the system picks a free one.
  const server = await startServer(0)
  onTestFinished(server.close)
  server.serve(
    () => undefined as never,
    () => ({ documents }) as unknown as FileRoutes,
    (_, response) => response.end(),
  )
  // Files are refused without the cookie, so the page is fetched first. Only the part before the
  // first `;` goes back.
  const cookie = String((await fetch(server.address)).headers.get('set-cookie')?.split(';')[0])
  const { headers } = await fetch(`${server.address}/files/documents/1`, { headers: { cookie } })
  expect(headers.get('content-disposition')).toBe("inline; filename*=UTF-8''Relev%C3%A9%20N%27Guessan.pdf")
})
