/**
 * Whatever carries `data-tooltip` shows that text when a mouse rests on it, a finger holds it or the keyboard
 * reaches it. One element serves the whole page, so a list of a thousand buttons costs nothing more.
 */
const restingTime = 400
const holdingTime = 500
const readingTime = 1500
const gap = 6

if (typeof document !== 'undefined') installTooltips()

function installTooltips() {
  const bubble = document.createElement('div')
  bubble.popover = 'manual'
  bubble.role = 'tooltip'
  bubble.className =
    'pointer-events-none fixed m-0 max-w-75 whitespace-pre-line rounded-[9px] bg-strong px-2.5 py-2 text-[12px] leading-tight font-semibold text-(--tooltip-text)'
  let timer = 0
  let target: Element | undefined

  function hide() {
    clearTimeout(timer)
    target = undefined
    bubble.remove()
  }

  function showAfter(delay: number, next: Element | undefined) {
    if (next === target) return
    hide()
    target = next
    if (next) timer = window.setTimeout(() => show(bubble, next), delay)
  }

  for (const type of ['pointerdown', 'pointercancel', 'keydown', 'focusout', 'scroll', 'blur'])
    window.addEventListener(type, hide, { capture: true, passive: true })

  document.addEventListener('pointerover', event => {
    if (event.pointerType === 'mouse') showAfter(restingTime, withTooltip(event))
  })
  document.addEventListener('focusin', event => {
    if ((event.target as Element).matches(':focus-visible')) showAfter(restingTime, withTooltip(event))
  })
  document.addEventListener('pointerdown', event => {
    if (event.pointerType === 'touch') showAfter(holdingTime, withTooltip(event))
  })
  document.addEventListener('pointerup', event => {
    if (event.pointerType !== 'touch') return
    if (bubble.isConnected) timer = window.setTimeout(hide, readingTime)
    else hide()
  })
  // Who holds a button to learn its name doesn't mean to press it.
  window.addEventListener(
    'click',
    event => {
      if (bubble.isConnected && (event as PointerEvent).pointerType === 'touch') event.stopImmediatePropagation()
    },
    { capture: true },
  )
}

const withTooltip = (event: Event) => (event.target as Element).closest?.('[data-tooltip]') ?? undefined

function show(bubble: HTMLElement, target: Element) {
  if (!target.isConnected) return
  bubble.textContent = target.getAttribute('data-tooltip')
  document.body.append(bubble)
  bubble.showPopover()
  // Below a field stands what is wrong with it.
  place(bubble, target.getBoundingClientRect(), Boolean(target.closest('[data-field]')))
}

function place(bubble: HTMLElement, target: DOMRect, isAbove: boolean) {
  const { width, height } = bubble.getBoundingClientRect()
  const [above, below] = [target.top - gap - height, target.bottom + gap]
  const left = target.left + (target.width - width) / 2
  bubble.style.top = `${(isAbove && above >= 0) || below + height > innerHeight ? above : below}px`
  bubble.style.left = `${Math.max(gap, Math.min(left, innerWidth - width - gap))}px`
}
