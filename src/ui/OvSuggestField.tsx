import clsx from 'clsx'
import type { ComponentProps, KeyboardEvent } from 'react'
import { FieldFrame, useField } from './FieldFrame'
import type { OvOption } from './OptionBody'
import type { OvTextField } from './OvTextField'
import { useOptionList } from './useOptionList'

type Props<T> = Omit<ComponentProps<typeof OvTextField>, 'unit'> & {
  /** What fits the text, best first, found by the screen; an empty list stays closed. */
  suggestions: OvOption<T>[]
  /** The screen decides what the field holds then. */
  onPick: (value: T) => void
}

/** A text field that proposes what the text may mean. Any other text remains possible. */
export function OvSuggestField<T>({ value, onChange, suggestions, onPick, hint, onKeyDown, ...props }: Props<T>) {
  const { frame, control } = useField(props)
  const list = useOptionList({
    controlId: control.id,
    options: suggestions,
    className: clsx(
      'w-(--anchor-width)',
      suggestions.some(({ detail }) => detail)
        ? 'max-h-[min(320px,var(--available-height))]! max-w-140!'
        : 'max-h-[min(200px,var(--available-height))]!',
    ),
    pick: onPick,
  })

  function takeKey(event: KeyboardEvent<HTMLInputElement>) {
    onKeyDown?.(event)
    // Enter alone picks nothing: whoever has several to choose from still sees them.
    if (!event.defaultPrevented && list.takeKey(event.key)) event.preventDefault()
  }

  return (
    <FieldFrame {...frame} filled={value !== ''}>
      <input
        type="text"
        autoComplete="off"
        spellCheck={false}
        aria-autocomplete="list"
        {...control}
        {...list.control}
        value={value}
        placeholder={hint}
        onChange={event => {
          list.open()
          onChange(event.target.value)
        }}
        onClick={() => list.isOpen || list.open()}
        onKeyDown={takeKey}
      />
      {list.list}
    </FieldFrame>
  )
}
