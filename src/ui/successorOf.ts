/**
 * Where the keyboard goes on should the control go with its row: in the row that comes into the place, be it another one
 * or the same with something else in it. To be asked once it has gone.
 */
export function successorOf(control: HTMLElement): () => HTMLElement | undefined {
  const { parentElement: place, className, textContent } = control
  const { left } = control.getBoundingClientRect()
  const rows = likeRows(control)
  return () => {
    const inPlace = place?.isConnected ? [...place.querySelectorAll('button')] : []
    const same = inPlace.find(button => button.className === className && button.textContent === textContent)
    const next = rows.find(({ row, other }) => !row.isConnected && other.isConnected)?.other
    return same ?? (next && controlAt(left, next))
  }
}

/** Each element around the control, with what stands beside it and looks like it: the next one before the previous. */
function likeRows(control: HTMLElement) {
  const pairs: { row: Element; other: Element }[] = []
  for (let row = control.parentElement; row; row = row.parentElement) {
    for (const other of [row.nextElementSibling, row.previousElementSibling]) {
      if (other?.tagName === row.tagName && other.className === row.className) pairs.push({ row, other })
    }
  }
  return pairs
}

function controlAt(left: number, row: Element): HTMLElement | undefined {
  const distance = (control: Element) => Math.abs(control.getBoundingClientRect().left - left)
  const controls = [...row.querySelectorAll<HTMLElement>('button:enabled')]
  return controls.sort((one, other) => distance(one) - distance(other))[0]
}
