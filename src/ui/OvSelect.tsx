/*
 * Draws a button that looks like a field and opens a list of options beneath it. The list hook
 * handles opening, moving and picking, while the parent holds the value. Each key press is first
 * tried as the start of a label, and only then offered to the list as a command.
 */
import clsx from 'clsx'
import { ChevronDown } from 'lucide-react'
import { type KeyboardEvent, type Ref, useRef } from 'react'
import { foldSearchText } from '../common/foldSearchText'
import { FieldFrame, type FieldFrameProps, useField } from './FieldFrame'
import { Icon } from './Icon'
import type { OvOption } from './OptionBody'
import { useOptionList } from './useOptionList'

type Props<T> = Omit<FieldFrameProps, 'unit' | 'trailing'> & {
  /** An option may have the value null ("Toutes les catégories"); without one, null shows the hint. */
  value: T | null
  /** Without any, the field is disabled. */
  options: OvOption<T>[]
  onChange: (value: T) => void
  hint?: string
  'aria-label'?: string
  'data-testid'?: string
  ref?: Ref<HTMLButtonElement>
}

/**
 * How far each key moves through the list. Home and End are infinite, so they don't depend on its
 * length.
 */
const steps = {
  ArrowDown: 1,
  ArrowUp: -1,
  PageDown: 10,
  PageUp: -10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
}

/** A choice from a list that opens under its field. */
export function OvSelect<T>({ value, options, onChange, hint, ...props }: Props<T>) {
  const { frame, control } = useField({ ...props, disabled: props.disabled || options.length === 0 })
  // It is -1 when nothing matches; `options[-1]` is then undefined, and the hint takes the place
  // of the label.
  const chosen = options.findIndex(option => option.value === value)
  const list = useOptionList({
    controlId: control.id,
    options,
    chosen,
    className: 'min-w-(--anchor-width)',
    steps,
    pick: onChange,
  })
  const findTyped = useTypedStart(options)

  function onKeyDown(event: KeyboardEvent) {
    const typed = findTyped(event)
    // The space bar picks too: nothing is written here.
    const key = event.key === ' ' ? 'Enter' : event.key
    // A match opens the list with the index of the option found. A key that neither search nor
    // list takes keeps its default effect.
    if (typed !== undefined) list.open(typed)
    else if (!list.takeKey(key)) return
    // Without this, Enter would also click the button, whose handler toggles the list.
    event.preventDefault()
  }

  return (
    <FieldFrame {...frame} filled={Boolean(options[chosen] || hint)}>
      <button
        type="button"
        {...control}
        {...list.control}
        onClick={() => (list.isOpen ? list.close() : list.open())}
        onKeyDown={onKeyDown}
        className={clsx(control.className, 'flex items-center gap-2 text-left')}
      >
        <span className={clsx('min-w-0 flex-1 truncate whitespace-pre', !options[chosen] && 'text-muted')}>
          {options[chosen]?.label ?? hint}
        </span>
        <Icon icon={ChevronDown} size={16} className="text-muted" />
      </button>
      {list.list}
    </FieldFrame>
  )
}

/** Finds the option that begins with what is typed in one go. */
function useTypedStart(options: OvOption<unknown>[]) {
  // One object kept across renders and changed in place, since typing alone needs no redraw.
  const typed = useRef({ text: '', at: 0 }).current
  return ({ key, ctrlKey, altKey, metaKey, timeStamp }: KeyboardEvent) => {
    if (key.length > 1 || ctrlKey || altKey || metaKey) return undefined
    // Each key extends the run: "c" and then "a" 300 ms later search for "ca", but after 750 ms or
    // more "a" starts afresh.
    const goesOn = typed.text && timeStamp - typed.at < 750
    // A space counts as text only within a run, as in "la p"; otherwise it is left to `onKeyDown`,
    // which turns it into Enter.
    if (key === ' ' && !goesOn) return undefined
    // The text is kept even when nothing matches, so a mistyped letter spoils the search until the
    // next pause.
    Object.assign(typed, { text: (goesOn ? typed.text : '') + key, at: timeStamp })
    const start = foldSearchText(typed.text)
    const found = options.findIndex(({ label, disabled }) => !disabled && foldSearchText(label).startsWith(start))
    return found < 0 ? undefined : found
  }
}
