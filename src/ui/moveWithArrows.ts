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
  const distance = (element: HTMLElement) => {
    const { top, bottom, left } = element.getBoundingClientRect()
    return {
      element,
      isBeyond: Math.round(key === 'ArrowDown' ? top - place.bottom : place.top - bottom) >= 0,
      // Those of one row have their middle in common, whatever their height.
      rows: Math.abs(Math.round((top + bottom - place.top - place.bottom) / 2)),
      columns: Math.abs(left - place.left),
    }
  }
  const [nearest] = places
    .map(distance)
    .filter(({ isBeyond }) => isBeyond)
    .sort((one, other) => one.rows - other.rows || one.columns - other.columns)
  return nearest?.element
}
