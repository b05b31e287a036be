/**
 * Whatever carries `data-tooltip` shows that text when a pointer rests on it, a finger holds it or the keyboard
 * reaches it. One element serves the whole page, so a list of a thousand buttons costs nothing more.
 */
const restingTime = 400
const gap = 6

if (typeof document !== 'undefined') installTooltips()

function installTooltips() {
  const bubble = document.createElement('div')
  bubble.popover = 'manual'
  bubble.role = 'tooltip'
  bubble.className =
    'pointer-events-none fixed m-0 max-w-75 rounded-[9px] bg-strong px-2.5 py-2 text-[12px] leading-tight font-semibold text-(--tooltip-text)'
  let timer = 0
  let owner: Element | undefined

  function show(target: Element) {
    if (!target.isConnected) return
    bubble.textContent = target.getAttribute('data-tooltip')
    document.body.append(bubble)
    bubble.showPopover()
    place(bubble, target.getBoundingClientRect())
  }

  function hide() {
    clearTimeout(timer)
    owner = undefined
    bubble.remove()
  }

  function follow(target: Element | undefined, delay: number) {
    if (target === owner) return
    hide()
    if (!target) return
    owner = target
    timer = window.setTimeout(() => show(target), delay)
  }

  document.addEventListener('pointerover', event => {
    if (event.pointerType === 'mouse') follow(withTooltip(event), restingTime)
  })
  document.addEventListener('focusin', event => {
    if ((event.target as Element).matches(':focus-visible')) follow(withTooltip(event), restingTime)
  })
  // A finger that holds a control asks for its context menu.
  document.addEventListener('contextmenu', event => {
    const target = withTooltip(event)
    if (!target || (event as PointerEvent).pointerType !== 'touch') return
    event.preventDefault()
    follow(target, 0)
  })
  for (const type of ['pointerdown', 'keydown', 'focusout', 'scroll', 'blur', 'pointerup', 'pointercancel'])
    window.addEventListener(type, hide, { capture: true, passive: true })
}

const withTooltip = (event: Event) => (event.target as Element).closest?.('[data-tooltip]') ?? undefined

function place(bubble: HTMLElement, target: DOMRect) {
  const { width, height } = bubble.getBoundingClientRect()
  const below = target.bottom + gap
  const left = target.left + (target.width - width) / 2
  bubble.style.top = `${below + height > innerHeight ? target.top - gap - height : below}px`
  bubble.style.left = `${Math.max(gap, Math.min(left, innerWidth - width - gap))}px`
}
