import { Select } from '@base-ui/react/select'
import clsx from 'clsx'
import { ChevronDown } from 'lucide-react'
import type { Ref } from 'react'
import { FieldFrame, type FieldFrameProps, useField } from './FieldFrame'
import { Icon } from './Icon'
import { OptionBody, type OvOption } from './OptionBody'
import { popupClass, popupItemClass } from './popup'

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

/** A choice from a list that opens under its field. */
export function OvSelect<T>({ value, options, onChange, hint, ...props }: Props<T>) {
  const disabled = props.disabled || options.length === 0
  const { frame, control } = useField({ ...props, disabled })
  const chosen = options.find(option => option.value === value)
  return (
    <Select.Root value={value} onValueChange={next => onChange(next as T)} disabled={disabled}>
      <FieldFrame {...frame} filled={Boolean(chosen || hint)}>
        <Select.Trigger {...control} className={clsx(control.className, 'flex items-center gap-2 text-left')}>
          <span className={clsx('min-w-0 flex-1 truncate', !chosen && 'text-muted')}>{chosen?.label ?? hint}</span>
          <Icon icon={ChevronDown} size={16} className="text-muted" />
        </Select.Trigger>
      </FieldFrame>
      <Select.Portal>
        <Select.Positioner alignItemWithTrigger={false} sideOffset={4} collisionPadding={8}>
          <Select.Popup className={clsx(popupClass, 'min-w-(--anchor-width)')}>
            <Select.List>
              {options.map(option => (
                <Select.Item
                  key={String(option.value)}
                  value={option.value}
                  label={option.label}
                  disabled={option.disabled}
                  className={popupItemClass}
                >
                  <OptionBody {...option} />
                </Select.Item>
              ))}
            </Select.List>
          </Select.Popup>
        </Select.Positioner>
      </Select.Portal>
    </Select.Root>
  )
}
