import { afterEach, expect, test, vi } from 'vitest'
import { shareFile } from './shareFile'

afterEach(() => vi.unstubAllGlobals())

/** A browser whose data were cleared while the page was open, and the host, which gives its cookie with the page. */
test('a file that is shared is never an empty one', async () => {
  const host: Record<string, string> = { '/files/offered/1': 'the backup' }
  let hasCookie = false
  vi.stubGlobal('fetch', async (address: string) => {
    if (address === '/') hasCookie = true
    return new Response(host[address], { status: hasCookie && host[address] ? 200 : 404 })
  })
  const share = vi.fn(async (_: ShareData) => undefined)
  vi.stubGlobal('navigator', { canShare: () => true, share })

  expect(await shareFile('/files/offered/1', 'backup', 'application/zip', {})).toBe(true)
  expect(await share.mock.calls[0]?.[0].files?.[0]?.text()).toBe('the backup')
  await expect(shareFile('/files/offered/2', 'backup', 'application/zip', {})).rejects.toThrow('n’est plus là')
  expect(share).toHaveBeenCalledOnce()
})
