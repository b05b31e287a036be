import { Select } from '@base-ui/react/select'
import clsx from 'clsx'
import { ChevronDown } from 'lucide-react'
import { type ReactNode, type Ref, useId } from 'react'
import { FieldFrame, type FieldFrameProps, fieldControlClass, fieldMessageProps } from './FieldFrame'
import { Icon } from './Icon'
import { popupClass, popupItemClass } from './popup'

export type OvOption<T> = {
  value: T
  label: string
  /** Stands before the label in the list, such as an `OvIconBadge`. */
  mark?: ReactNode
  /** A second, muted line in the list. */
  detail?: string
  disabled?: boolean
}

type Props<T> = Omit<FieldFrameProps, 'unit' | 'trailing'> & {
  /** An option may have the value null ("Toutes les catégories"); without one, null shows the hint. */
  value: T | null
  options: OvOption<T>[]
  onChange: (value: T) => void
  hint?: string
  'aria-label'?: string
  'data-testid'?: string
  ref?: Ref<HTMLButtonElement>
}

/** A choice from a list that opens under its field. */
export function OvSelect<T>({ value, options, onChange, hint, ref, ...rest }: Props<T>) {
  const { label, icon, help, error, disabled, className, ...triggerProps } = rest
  const controlId = useId()
  const chosen = options.find(option => option.value === value)
  const frame = { label, icon, help, error, disabled: disabled || !options.length, className }
  return (
    <Select.Root value={value} onValueChange={next => onChange(next as T)} disabled={frame.disabled}>
      <FieldFrame {...frame} controlId={controlId} filled={Boolean(chosen || hint)}>
        <Select.Trigger
          {...triggerProps}
          {...fieldMessageProps(controlId, frame)}
          ref={ref}
          id={controlId}
          className={clsx(fieldControlClass(icon), 'flex items-center gap-2 text-left')}
        >
          <span className={clsx('min-w-0 flex-1 truncate', !chosen && 'text-muted')}>{chosen?.label ?? hint}</span>
          <Icon icon={ChevronDown} size={16} className="text-muted" />
        </Select.Trigger>
      </FieldFrame>
      <Select.Portal>
        <Select.Positioner alignItemWithTrigger={false} sideOffset={4} collisionPadding={8}>
          <Select.Popup className={clsx(popupClass, 'min-w-(--anchor-width)')}>
            <Select.List>
              {options.map(option => (
                <Option key={String(option.value)} {...option} />
              ))}
            </Select.List>
          </Select.Popup>
        </Select.Positioner>
      </Select.Portal>
    </Select.Root>
  )
}

function Option<T>({ value, label, mark, detail, disabled }: OvOption<T>) {
  return (
    <Select.Item value={value} label={label} disabled={disabled} className={popupItemClass}>
      {mark}
      <span className="min-w-0 flex-1">
        <Select.ItemText className="block truncate">{label}</Select.ItemText>
        {detail && <span className="block text-[12px] font-normal text-muted">{detail}</span>}
      </span>
    </Select.Item>
  )
}
