import { Search, X } from 'lucide-react'
import type { ComponentProps, MouseEvent } from 'react'
import { OvIconButton } from './OvIconButton'
import { OvKeyHint } from './OvKeyHint'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'label' | 'icon' | 'unit' | 'hint'> & {
  /** What can be searched for; also the accessible name. */
  hint: string
  /** The key that leads here, shown while the field is empty. The screen itself listens to it. */
  shortcut?: string
  /** Names the button that empties the field. */
  clear?: string
}

export function OvSearchField({ value, onChange, hint, shortcut, clear = 'Effacer', trailing, ...rest }: Props) {
  function empty(event: MouseEvent) {
    onChange('')
    event.currentTarget.closest('[data-field]')?.querySelector('input')?.focus()
  }
  return (
    <OvTextField
      aria-label={hint}
      inputMode="search"
      enterKeyHint="search"
      scannable
      {...rest}
      value={value}
      onChange={onChange}
      hint={hint}
      icon={Search}
      trailing={
        <>
          {value && <OvIconButton icon={X} label={clear} compact onClick={empty} />}
          {!value && shortcut && (
            <span className="pr-2.5">
              <OvKeyHint text={shortcut} />
            </span>
          )}
          {trailing}
        </>
      }
    />
  )
}
