import { Autocomplete } from '@base-ui/react/autocomplete'
import clsx from 'clsx'
import { type ComponentProps, useState } from 'react'
import { FieldFrame, useField } from './FieldFrame'
import { OptionBody, type OvOption } from './OptionBody'
import type { OvTextField } from './OvTextField'
import { popupClass, popupItemClass } from './popup'

type Props<T> = Omit<ComponentProps<typeof OvTextField>, 'unit'> & {
  /** What fits the text, best first, found by the screen; an empty list stays closed. */
  suggestions: OvOption<T>[]
  /** The screen decides what the field holds then. */
  onPick: (value: T) => void
  /** Enter takes the first suggestion. */
  takeFirst?: boolean
}

/** A text field that proposes what the text may mean. Any other text remains possible. */
export function OvSuggestField<T>({ value, onChange, suggestions, onPick, takeFirst, hint, ...props }: Props<T>) {
  const { frame, control } = useField(props)
  const [open, setOpen] = useState(false)
  return (
    <Autocomplete.Root
      mode="none"
      open={open && suggestions.length > 0}
      onOpenChange={setOpen}
      value={value}
      onValueChange={(text, { reason }) => reason !== 'item-press' && onChange(text)}
      items={suggestions}
      itemToStringValue={option => option.label}
      autoHighlight={takeFirst}
      disabled={frame.disabled}
    >
      <FieldFrame {...frame} filled={value !== ''}>
        <Autocomplete.Input spellCheck={false} {...control} placeholder={hint} />
      </FieldFrame>
      <Autocomplete.Portal>
        <Autocomplete.Positioner
          anchor={() => document.getElementById(control.id)?.parentElement ?? null}
          sideOffset={4}
          collisionPadding={8}
        >
          <Autocomplete.Popup className={clsx(popupClass, 'w-(--anchor-width)')}>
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
