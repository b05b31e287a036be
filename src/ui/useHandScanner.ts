import { type RefObject, useEffect, useEffectEvent } from 'react'
import { showToast } from './showToast'
import { typeAtCursor } from './typeAtCursor'
import { isOnTop } from './useKeysOnTop'

type Field = HTMLInputElement | HTMLTextAreaElement

/** Keys that follow each other fast enough to be one code. */
interface Burst {
  text: string
  startedAt: number
  lastKeyAt: number
  /** Where it is being typed, and what stood there before. A dialog that opens under way brings another field. */
  fields: { field: Field; textBefore: string; selection: [number | null, number | null]; restore?: () => void }[]
  /** What has been handed on of it. */
  taken?: string
  /** What the field hasn't been given. */
  heldBack: string
}

const longestPause = 200

let burst: Burst | undefined
let silence: ReturnType<typeof setTimeout>
/** The keys of a code may reach a busy page one by one: a scanner that ends its codes with a key is waited for. */
let longestSilence = longestPause

/**
 * A hand scanner types a code like a keyboard into whatever has the cursor, most with Enter or Tab at its end. The code
 * is taken out of there again and goes to the screen that listens (`useHandScanner`), else to the field with the cursor
 * if it is `scannable`. Its Enter or Tab is never one of the user.
 */
export function hearHandScanner(event: KeyboardEvent): void {
  const { key, timeStamp, repeat } = event
  clearTimeout(silence)
  if (isOfNoCode(event)) {
    if (burst) giveBack(burst)
    burst = undefined
    return
  }
  // By the time of the keys, however late they come.
  if (!burst || repeat || timeStamp - burst.lastKeyAt > longestPause) {
    hearSilence()
    burst = { text: '', startedAt: timeStamp, lastKeyAt: timeStamp, fields: [], heldBack: '' }
  }
  burst.lastKeyAt = timeStamp
  noteField(burst, event.target)
  if (key.length === 1) {
    burst.text += key
    if (isSurelyScanned(burst, event)) {
      event.preventDefault()
      burst.heldBack += key
    } else giveBack(burst)
  }
  if (key !== 'Enter' && key !== 'Tab') {
    silence = setTimeout(hearSilence, longestSilence)
    return
  }
  const typed = burst
  burst = undefined
  if (!isScanned(typed)) return giveBack(typed)
  event.preventDefault()
  event.stopImmediatePropagation()
  if (pauseOf(typed) <= 50) longestSilence = 2000
  take(typed)
}

/** No scanner deletes, and what the user has just deleted must not come back. Nor does one hold Alt or press a button. */
const isOfNoCode = ({ key, altKey, target }: KeyboardEvent) =>
  key === 'Backspace' || key === 'Delete' || altKey || (key === ' ' && target instanceof HTMLButtonElement)

/** Some scanners end a code with no key: then only figures faster than any hand are one. */
function hearSilence(): void {
  if (!burst) return
  if (isFastNumber(burst) && isScanned(burst)) take(burst)
  else giveBack(burst)
}

/** After its first figures. A search would draw each of the others, only to lose them again. */
const isSurelyScanned = (burst: Burst, { target }: KeyboardEvent) =>
  /^\d{4,}$/.test(burst.text) && pauseOf(burst) <= 30 && (target as Element).matches('input[data-scannable]')

/** It was no code after all, or the field is about to get a key that comes after these. */
function giveBack(burst: Burst): void {
  if (burst.heldBack) typeAtCursor(burst.fields.at(-1)?.field, burst.heldBack)
  burst.heldBack = ''
}

/** What still comes of a code that silence has ended makes it another; its Enter alone doesn't. */
function take(burst: Burst): void {
  const { text, fields, taken } = burst
  if (text === taken) return
  burst.taken = text
  burst.heldBack = ''
  takeBack(fields)
  handOn(text, fields.at(-1)?.field)
}

function noteField(burst: Burst, target: EventTarget | null): void {
  const { text, fields } = burst
  if (!isTypedIn(target) || fields.some(({ field }) => field === target)) return
  giveBack(burst)
  const { value, selectionStart, selectionEnd } = target
  // A new field may have been given what was typed before it was there.
  const textBefore = text.startsWith(value) ? '' : value
  const restore = keepers.get(target)?.()
  fields.push({ field: target, textBefore, selection: [selectionStart, selectionEnd], restore })
}

/** A checkbox is an input too, without a text to select in. */
const isTypedIn = (target: EventTarget | null): target is Field =>
  target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.selectionStart !== null)

/**
 * No hand types eight digits in a row at 150 ms each, nor anything but a short word at 50. A plain word is no code.
 * Telephone numbers come faster, and so do long numbers that are copied from a telephone, into a field that says
 * `data-long-numbers`. What is typed for a password is never said aloud, however fast it comes; a PIN hasn't as many
 * digits.
 */
function isScanned(burst: Burst): boolean {
  const { text, fields } = burst
  const field = fields.at(-1)?.field
  if (field?.type === 'password') return field.inputMode === 'numeric' && isFastNumber(burst)
  const pause = pauseOf(burst)
  const isSwift = pause <= (field?.matches('[type=tel], [data-long-numbers]') ? 50 : 150)
  return (isSwift && /\d{8}/.test(text)) || (pause <= 50 && /^(?!\p{L}+$)\S{6,}$/u.test(text))
}

const isFastNumber = (burst: Burst) => pauseOf(burst) <= 50 && /\d{8}/.test(burst.text)

const pauseOf = ({ text, startedAt, lastKeyAt }: Burst) => (lastKeyAt - startedAt) / text.length

function takeBack(fields: Burst['fields']): void {
  for (const { field, textBefore, selection, restore } of fields) {
    if (field.value !== textBefore) {
      retype(field, textBefore)
      field.setSelectionRange(...selection)
    }
    restore?.()
  }
}

/** As if the user had typed it. */
function retype(field: Field, text: string): void {
  field.setRangeText(text, 0, field.value.length, 'end')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Each keeps what a field stands for, and gives what puts it back. */
const keepers = new WeakMap<EventTarget, () => () => void>()

/** For a field that stands for more than its text, such as what was shown beside it: a code leaves that as it was. */
export function useKeptOverCode<State>(
  field: RefObject<Field | null>,
  state: State,
  setState: (state: State) => void,
): void {
  const read = useEffectEvent(() => state)
  const write = useEffectEvent(setState)
  useEffect(() => {
    if (!field.current) return
    keepers.set(field.current, () => {
      const before = read()
      return () => write(before)
    })
  }, [field])
}

interface Listener {
  place: RefObject<HTMLElement | null>
  hear: (code: string) => void
  hearsThroughDialogs?: () => boolean
}

const listeners: Listener[] = []

function handOn(code: string, field?: Field): void {
  const listener = listeners.findLast(({ place, hearsThroughDialogs }) => isOnTop(place) || hearsThroughDialogs?.())
  if (listener) listener.hear(code)
  else if (field?.matches('[data-scannable]')) retype(field, code)
  else showToast('Code scanné ignoré', { detail: `Rien n'attend de code ici : ${code}`, tone: 'warn' })
}

/**
 * For a screen or a field that takes what is scanned wherever the cursor is, unless a dialog lies over `place` that
 * isn't one of those the screen hears through.
 */
export function useHandScanner(
  place: RefObject<HTMLElement | null>,
  onCode: (code: string) => void,
  hearsThroughDialogs?: () => boolean,
): void {
  const hear = useEffectEvent(onCode)
  useEffect(() => {
    const listener: Listener = { place, hear: code => hear(code), hearsThroughDialogs }
    listeners.push(listener)
    return () => {
      listeners.splice(listeners.indexOf(listener), 1)
    }
  }, [place, hearsThroughDialogs])
}
