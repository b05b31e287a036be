import { Popover } from '@base-ui/react/popover'
import clsx from 'clsx'
import { useId, useState } from 'react'
import { OptionBody, type OvOption } from './OptionBody'
import { popupClass, popupItemClass } from './popup'
import { useKeyboardHeight } from './useKeyboardHeight'

interface OptionList<T> {
  /** Of the control: the list opens under the field that it stands in. */
  controlId: string
  options: OvOption<T>[]
  /** The one that the field holds. */
  chosen?: number
  /** Size of the list. */
  className: string
  /** The keys that go through the open list, and how far: not the arrows alone, as where a text is written. */
  steps?: Record<string, number>
  pick: (value: T) => void
}

/**
 * A list that opens under a field. The control keeps the focus, and its keys go through the options. Nothing of the list
 * is there before it opens: a form has many such fields.
 */
export function useOptionList<T>({ controlId, options, chosen = -1, className, steps, pick }: OptionList<T>) {
  const listId = useId()
  const [highlighted, setHighlighted] = useState<number>()
  const isOpen = highlighted !== undefined && options.length > 0
  const open = (at = chosen) => setHighlighted(at)
  const close = () => setHighlighted(undefined)

  function choose({ value, disabled }: OvOption<T>) {
    if (disabled) return
    close()
    pick(value)
  }

  /** Tells whether the key was meant for the list. */
  function takeKey(key: string): boolean {
    const option = isOpen ? options[highlighted] : undefined
    const step = isOpen ? steps?.[key] : undefined
    if (step) open(away(options, highlighted as number, step))
    else if (key === 'ArrowDown' || key === 'ArrowUp') open(isOpen ? next(options, highlighted, key) : chosen)
    else if (key === 'Enter' && option) choose(option)
    else if (key === 'Escape' && isOpen) close()
    else {
      // Before the focus goes on, so that it doesn't go into the list.
      if (key === 'Tab') close()
      return false
    }
    return true
  }

  return {
    isOpen,
    open,
    close,
    takeKey,
    control: {
      role: 'combobox',
      'aria-expanded': isOpen,
      'aria-controls': isOpen ? listId : undefined,
      'aria-activedescendant': isOpen && options[highlighted] ? `${listId}-${highlighted}` : undefined,
      onBlur: close,
    },
    list: isOpen && (
      <Options
        {...{ listId, controlId, options, chosen, className, highlighted, choose, close }}
        highlight={setHighlighted}
      />
    ),
  }
}

/** None comes before the first and after the last: the text as it was typed. */
function next(options: OvOption<unknown>[], from: number, key: 'ArrowDown' | 'ArrowUp'): number {
  const places = options.length + 1
  const step = key === 'ArrowDown' ? 1 : places - 1
  let at = from
  do at = ((at + 1 + step) % places) - 1
  while (options[at]?.disabled)
  return at
}

/** So far from there, or as far as there are options. */
function away(options: OvOption<unknown>[], from: number, step: number): number | undefined {
  const places = options.flatMap(({ disabled }, at) => (disabled ? [] : [at]))
  return step > 0
    ? (places.find(at => at >= from + step) ?? places.at(-1))
    : (places.findLast(at => at <= from + step) ?? places[0])
}

interface OptionsProps<T> extends Required<Omit<OptionList<T>, 'pick' | 'steps'>> {
  listId: string
  highlighted: number
  highlight: (index: number) => void
  choose: (option: OvOption<T>) => void
  close: () => void
}

function Options<T>(props: OptionsProps<T>) {
  const { listId, controlId, options, chosen, className, highlighted, highlight, choose, close } = props
  const field = () => document.getElementById(controlId)?.parentElement ?? null
  const keyboardHeight = useKeyboardHeight()
  return (
    <Popover.Root open onOpenChange={(_, { event }) => !field()?.contains(event.target as Node) && close()}>
      <Popover.Portal>
        <Popover.Positioner
          anchor={field}
          align="start"
          sideOffset={4}
          collisionAvoidance={{ fallbackAxisSide: 'none' }}
          collisionPadding={{ top: 8, left: 8, right: 8, bottom: 8 + keyboardHeight }}
        >
          <Popover.Popup
            id={listId}
            role="listbox"
            aria-labelledby={`${controlId}-label`}
            initialFocus={false}
            finalFocus={false}
            onMouseDown={event => event.preventDefault()}
            className={clsx(popupClass, className)}
          >
            {options.map((option, index) => (
              <button
                key={String(option.value)}
                type="button"
                data-row=""
                ref={index === highlighted ? showHighlighted : undefined}
                id={`${listId}-${index}`}
                role="option"
                tabIndex={-1}
                aria-selected={index === chosen}
                data-selected={index === chosen || undefined}
                data-highlighted={index === highlighted || undefined}
                data-disabled={option.disabled || undefined}
                disabled={option.disabled}
                onPointerMove={() => highlight(index)}
                onClick={() => choose(option)}
                className={clsx(popupItemClass, 'w-full text-left')}
              >
                <OptionBody {...option} />
              </button>
            ))}
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  )
}

/** In the next frame: a list that has just opened is as long as its options until it has its place. */
function showHighlighted(option: HTMLElement | null): void {
  if (option) requestAnimationFrame(() => option.scrollIntoView({ block: 'nearest' }))
}
