import type { Page } from 'playwright-core'

const ends = { Enter: { text: '\r', windowsVirtualKeyCode: 13 }, Tab: { windowsVirtualKeyCode: 9 } }

/**
 * Types as a hand scanner does, a second after the last key: so many milliseconds from key to key, however busy the
 * machine is. The keys are sent together: the page must not wait between them either.
 */
export async function scan(page: Page, code: string, pause = 5, end: keyof typeof ends = 'Enter'): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000 + 1
  const keys = [...[...code].map(key => ({ key, text: key })), { key: end, ...ends[end] }]
  const type = (key: object, index: number) =>
    devtools.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key, timestamp: start + (index * pause) / 1000 })
  await Promise.all(keys.map(type))
}
