import type { Page } from 'playwright-core'

/** Types as a hand scanner does, a second after the last key: 5 ms from key to key, however busy the machine is. */
export async function scan(page: Page, code: string): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000 + 1
  for (const [index, key] of [...code, 'Enter'].entries()) {
    const text = key === 'Enter' ? '\r' : key
    await devtools.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp: start + index / 200 })
  }
}
