import type { Page } from 'playwright-core'

const named: Record<string, object> = {
  Enter: { text: '\r', windowsVirtualKeyCode: 13 },
  Tab: { windowsVirtualKeyCode: 9 },
  Backspace: { windowsVirtualKeyCode: 8 },
}

/**
 * Types as a hand scanner does, a second after the last key: so many milliseconds from key to key, however busy the
 * machine is. The keys are sent together: the page must not wait between them either, unless the last few come late.
 */
export async function scan(
  page: Page,
  code: Iterable<string>,
  pause = 5,
  end: 'Enter' | 'Tab' | 'none' = 'Enter',
  late?: { keys: number; by: number },
): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000 + 1
  const keys = [...code, ...(end === 'none' ? [] : [end])].map(key => ({ key, ...(named[key] ?? { text: key }) }))
  const type = async (key: object, index: number) => {
    if (late && index >= keys.length - late.keys) await new Promise(resolve => setTimeout(resolve, late.by))
    await devtools.send('Input.dispatchKeyEvent', {
      type: 'keyDown',
      ...key,
      timestamp: start + (index * pause) / 1000,
    })
  }
  await Promise.all(keys.map(type))
}
