import type { KeyboardEvent } from 'react'

/** Arrows go from button to button of a group, and Tab leaves it, however many there are. A field in it is left downwards. */
export function moveWithArrows(event: KeyboardEvent<HTMLElement>): void {
  const places = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled, input:enabled')]
  const isTyping = event.target instanceof HTMLInputElement && event.target.type !== 'checkbox'
  if (event.key === 'Tab' && !isTyping) {
    // The browser goes on from there.
    places.at(event.shiftKey ? 0 : -1)?.focus({ preventScroll: true })
    return
  }
  if (isTyping && event.key !== 'ArrowDown') return
  const next = neighbour(event.key, places, event.target as HTMLElement)
  if (!next) return
  event.preventDefault()
  next.focus()
}

function neighbour(key: string, places: HTMLElement[], from: HTMLElement): HTMLElement | undefined {
  const index = places.indexOf(from)
  if (key === 'ArrowRight') return places[index + 1]
  if (key === 'ArrowLeft') return places[index - 1]
  if (key !== 'ArrowDown' && key !== 'ArrowUp') return undefined

  const place = from.getBoundingClientRect()
  const gap = ({ top, bottom }: DOMRect) => Math.round(key === 'ArrowDown' ? top - place.bottom : place.top - bottom)
  const column = ({ left }: DOMRect) => Math.abs(left - place.left)
  const beyond = places
    .map(element => ({ element, area: element.getBoundingClientRect() }))
    .filter(({ area }) => gap(area) >= 0)
    .sort((one, other) => gap(one.area) - gap(other.area))
  const next = beyond[0]?.area
  // Those of its row needn't be as high.
  const row = beyond.filter(({ area }) => next && area.top < next.bottom && area.bottom > next.top)
  return row.sort((one, other) => column(one.area) - column(other.area))[0]?.element
}
