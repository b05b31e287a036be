import type { Page } from 'playwright-core'

/** What only the browser knows: when a frame has come into the window. */
const frames = ['disabled-by-default-devtools.timeline.frame', 'disabled-by-default-display.framedisplayed']

declare global {
  interface Window {
    /** What an action leads to; without it, all that changes in the window counts. */
    awaited?: string
  }
}

/** To be run in a page before it is measured: marks what somebody does, and what the window then shows of it. */
export function markWork(): void {
  const mark = ({ timeStamp }: Event) => performance.mark('input', { startTime: timeStamp })
  for (const type of ['keydown', 'click']) addEventListener(type, mark, { capture: true })

  const isInWindow = ({ target, addedNodes }: MutationRecord) =>
    (addedNodes.length > 0 ? [...addedNodes] : [target]).some(node => {
      const place = (node instanceof Element ? node : node.parentElement)?.getBoundingClientRect()
      return place && place.bottom >= 0 && place.top < innerHeight
    })
  const observer = new MutationObserver(changes => {
    if (window.awaited ? !document.querySelector(window.awaited) : !changes.some(isInWindow)) return
    performance.mark('change')
    if (window.awaited) window.awaited = 'no more'
  })
  observer.observe(document, { subtree: true, childList: true, characterData: true })
}

interface TraceEvent {
  name: string
  ts: number
}

/** From a change in the page to the window. */
const steps = ['BeginMainThreadFrame', 'ActivateLayerTree', 'Display::FrameDisplayed']

/**
 * In milliseconds, from the last key or press of an action to the frame in which the window shows what it has changed:
 * all of it, or the first sight of what is `awaited`.
 */
export async function drawnFrame(page: Page, act: () => Promise<unknown>, awaited?: string): Promise<number> {
  await page.evaluate(awaited => {
    window.awaited = awaited
  }, awaited)
  const browser = page.context().browser()!
  await browser.startTracing(page, { categories: ['-*', 'blink.user_timing', ...frames] })
  await act()
  // Shorter than the second for which the name of a scanned article is shown.
  await page.waitForTimeout(awaited ? 1000 : 600)
  // A slow one may still be at it.
  await page.evaluate(() => new Promise(resolve => setTimeout(resolve)))
  await page.waitForTimeout(100)
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const events = traceEvents.sort((one, other) => one.ts - other.ts)
  const frameOf = (change: TraceEvent) =>
    steps.reduce<TraceEvent | undefined>(
      (last, step) => last && events.find(({ name, ts }) => name === step && ts >= last.ts),
      change,
    )
  // A letter in a field changes nothing else where the same is found.
  const last = events.findLast(event => (event.name === 'change' || event.name === 'input') && frameOf(event))!
  const input = events.findLast(({ name, ts }) => name === 'input' && ts <= last.ts)!
  return (frameOf(last)!.ts - input.ts) / 1000
}

/** The same change in a page that holds nothing else: the least that drawing it takes. */
export async function bareFrame(page: Page, act: () => Promise<unknown>): Promise<number> {
  const before = await pictureOf(page)
  await act()
  await page.waitForTimeout(600)
  const after = await pictureOf(page)
  const bare = await page.context().browser()!.newPage({ viewport: page.viewportSize() })
  await bare.setContent(before)
  await bare.evaluate(markWork)
  await bare.evaluate(after => {
    const next = new DOMParser().parseFromString(after, 'text/html')
    // Found ahead: only the drawing counts.
    const changes: (() => void)[] = []
    function turnInto(now: Element, then: Element): void {
      if (now.isEqualNode(then)) return
      if (now.tagName !== then.tagName || now.childElementCount === 0) {
        const copy = then.cloneNode(true)
        changes.push(() => now.replaceWith(copy))
        return
      }
      if (now.className !== then.className) changes.push(() => now.setAttribute('class', then.className))
      const [old, young] = [[...now.children], [...then.children]]
      const endAlike = () => young.length > 0 && old.at(-1)?.isEqualNode(young.at(-1)!)
      let end: Element | null = null
      while (endAlike()) {
        end = old.pop()!
        young.pop()
      }
      for (const [index, child] of old.entries()) {
        if (young[index]) turnInto(child, young[index])
        else changes.push(() => child.remove())
      }
      for (const child of young.slice(old.length)) {
        const added = child.cloneNode(true)
        changes.push(() => now.insertBefore(added, end))
      }
    }
    turnInto(document.body, next.body)
    addEventListener('keydown', () => {
      for (const change of changes) change()
    })
  }, after)
  const time = await drawnFrame(bare, () => bare.keyboard.press('F2'))
  await bare.close()
  return time
}

/** The page as it stands there, without its program. */
const pictureOf = (page: Page) =>
  page.evaluate(() => {
    const picture = document.documentElement.cloneNode(true) as HTMLElement
    for (const part of picture.querySelectorAll('script, link, style')) part.remove()
    const style = document.createElement('style')
    style.textContent = [...document.styleSheets]
      .flatMap(({ cssRules }) => [...cssRules])
      .map(rule => rule.cssText)
      .join('\n')
    picture.querySelector('head')?.append(style)
    return picture.outerHTML
  })
