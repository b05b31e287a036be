import type { Page } from 'playwright-core'

const named: Record<string, object> = {
  Enter: { text: '\r', windowsVirtualKeyCode: 13 },
  Tab: { windowsVirtualKeyCode: 9 },
  Backspace: { windowsVirtualKeyCode: 8 },
}

/**
 * Types as a hand scanner does, a second after the last key: so many milliseconds from key to key, however busy the
 * machine is. The keys are sent together: the page must not wait between them either.
 */
export async function scan(
  page: Page,
  code: Iterable<string>,
  pause = 5,
  end: 'Enter' | 'Tab' | 'none' = 'Enter',
): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000 + 1
  const keys = [...code, ...(end === 'none' ? [] : [end])].map(key => ({ key, ...(named[key] ?? { text: key }) }))
  const type = (key: object, index: number) =>
    devtools.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key, timestamp: start + (index * pause) / 1000 })
  await Promise.all(keys.map(type))
}
