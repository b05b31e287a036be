/** Where the rows of all lists stood, from one drawing of the page to the next. */
interface Drawing {
  at: number
  rows: { list: Element | null; meaning: unknown; area: DOMRect }[]
}

/** Until a finger on its way can follow what the eye sees. */
const reactionTime = 300
/** How late a busy page may hear of a press. */
const longestDelay = 3000

let drawings: Drawing[] = []
let isDrawing = false
let finger: PointerEvent | undefined

/**
 * Rows move under a finger on its way: a scanned article joins the cart, a key narrows the search, a colleague saves.
 * What is a row carries `data-row`, naming what it stands for where another one may come into the same element.
 */
export function watchRows(): void {
  const changes = new MutationObserver(noteOnceDrawn)
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['style', 'data-row'] })
  window.addEventListener('scroll', forgetIfScrolledByHand, { capture: true, passive: true })
  window.addEventListener('pointerdown', noteFinger, { capture: true })
}

/** Whether another row of the list stood there when the finger set out. */
export function isForRowBefore({ target, detail }: MouseEvent): boolean {
  if (!finger || detail === 0) return false
  const { timeStamp, clientX, clientY } = finger
  const seen = drawings.findLast(({ at }) => at <= timeStamp - reactionTime)
  const isThere = ({ left, right, top, bottom }: DOMRect) =>
    clientX >= left && clientX < right && clientY >= top && clientY < bottom
  return rowsAround(target as Element).some(row => {
    const before = seen?.rows.find(({ list, area }) => list === row.parentElement && isThere(area))
    return before !== undefined && before.meaning !== meaningOf(row)
  })
}

function noteFinger(event: PointerEvent): void {
  finger = event
}

function noteOnceDrawn(): void {
  if (isDrawing) return
  isDrawing = true
  requestAnimationFrame(() => setTimeout(noteRows))
}

/** Right after a drawing, their places cost nothing to read. */
function noteRows(): void {
  isDrawing = false
  const at = performance.now()
  const rows = [...document.querySelectorAll<HTMLElement>('[data-row]')].map(row => ({
    list: row.parentElement,
    meaning: meaningOf(row),
    area: row.getBoundingClientRect(),
  }))
  const oldest = drawings.findLastIndex(drawing => drawing.at < at - longestDelay)
  drawings = [...drawings.slice(Math.max(0, oldest)), { at, rows }]
}

/** Whoever moves a list knows where its rows go. What the page moves comes with a change. */
function forgetIfScrolledByHand(): void {
  if (isDrawing) return
  drawings = []
  noteOnceDrawn()
}

const meaningOf = (row: HTMLElement) => row.dataset.row || row

function rowsAround(target: Element): HTMLElement[] {
  const row = target.closest<HTMLElement>('[data-row]')
  return row ? [row, ...rowsAround(row.parentElement as Element)] : []
}
