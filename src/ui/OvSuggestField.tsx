import { Autocomplete } from '@base-ui/react/autocomplete'
import clsx from 'clsx'
import { type ComponentProps, useState } from 'react'
import { FieldFrame, useField } from './FieldFrame'
import { OptionBody, type OvOption } from './OptionBody'
import type { OvTextField } from './OvTextField'
import { popupClass, popupItemClass } from './popup'
import { useKeyboardHeight } from './useKeyboardHeight'

type Props<T> = Omit<ComponentProps<typeof OvTextField>, 'unit'> & {
  /** What fits the text, best first, found by the screen; an empty list stays closed. */
  suggestions: OvOption<T>[]
  /** The screen decides what the field holds then. */
  onPick: (value: T) => void
}

/** A text field that proposes what the text may mean. Any other text remains possible. */
export function OvSuggestField<T>({ value, onChange, suggestions, onPick, hint, ...props }: Props<T>) {
  const { frame, control } = useField(props)
  const [open, setOpen] = useState(false)
  const keyboardHeight = useKeyboardHeight()
  return (
    <Autocomplete.Root
      mode="none"
      open={open && suggestions.length > 0}
      // Enter alone picks nothing: whoever has several to choose from still sees them.
      onOpenChange={(open, { reason }) => (open || reason !== 'none') && setOpen(open)}
      value={value}
      onValueChange={(text, { reason }) => reason !== 'item-press' && onChange(text)}
      items={suggestions}
      itemToStringValue={option => option.label}
      openOnInputClick
      disabled={frame.disabled}
    >
      <FieldFrame {...frame} filled={value !== ''}>
        <Autocomplete.Input spellCheck={false} {...control} placeholder={hint} />
      </FieldFrame>
      <Autocomplete.Portal>
        <Autocomplete.Positioner
          anchor={() => document.getElementById(control.id)?.parentElement ?? null}
          sideOffset={4}
          collisionPadding={{ top: 8, left: 8, right: 8, bottom: 8 + keyboardHeight }}
        >
          <Autocomplete.Popup
            className={clsx(popupClass, 'w-(--anchor-width)')}
            style={{ maxHeight: 'min(240px, var(--available-height))' }}
          >
            <Autocomplete.List>
              {(option: OvOption<T>) => (
                <Autocomplete.Item
                  key={String(option.value)}
                  value={option}
                  disabled={option.disabled}
                  onClick={() => onPick(option.value)}
                  className={popupItemClass}
                >
                  <OptionBody {...option} />
                </Autocomplete.Item>
              )}
            </Autocomplete.List>
          </Autocomplete.Popup>
        </Autocomplete.Positioner>
      </Autocomplete.Portal>
    </Autocomplete.Root>
  )
}
