import clsx from 'clsx'
import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { Icon } from './Icon'

/** What every kind of field takes beside its own control. */
export type FieldFrameProps = {
  label?: string
  icon?: LucideIcon
  /** Stands after the text, such as "FCFA". */
  unit?: string
  /** Controls at the end of the field, such as an `OvIconButton`. */
  trailing?: ReactNode
  help?: ReactNode
  /** Says what to do; replaces the help. */
  error?: ReactNode
  disabled?: boolean
  /** Layout of the field in its place, such as `flex-1`. */
  className?: string
}

type Props = FieldFrameProps & {
  /** The label names this control. Label and message have its id, followed by "-label" and "-message". */
  controlId: string
  filled: boolean
  /** Icon and label stand at the first line. */
  multiline?: boolean
  /** The control, with the props that `useField` gives for it. */
  children: ReactNode
}

/** Parts the props of a field: what its frame takes, and what goes on the control in it. */
export function useField<Props extends FieldFrameProps & { id?: string }>(props: Props) {
  const { label, icon, unit, trailing, help, error, disabled, className, ...rest } = props
  const ownId = useId()
  const id = props.id ?? ownId
  return {
    frame: { label, icon, unit, trailing, help, error, disabled, className, controlId: id },
    control: {
      ...rest,
      id,
      disabled,
      'aria-invalid': error ? true : undefined,
      'aria-describedby': error || help ? `${id}-message` : undefined,
      className: clsx(
        'min-h-button w-full min-w-0 flex-1 rounded-[inherit] bg-transparent pr-3 text-[14px] text-ellipsis text-strong outline-none',
        'placeholder:text-[14px] placeholder:text-muted disabled:text-disabled touch:text-[15px]',
        label && 'placeholder:opacity-0 floated:placeholder:opacity-100',
        icon ? 'pl-10.5' : 'pl-3',
        unit && 'text-right tabular-nums',
        // Where it is brought into sight, so is what stands under it.
        (error || help) && 'scroll-mb-6',
      ),
    },
  }
}

/** Border, label, icon and message around the control of a field. */
export function FieldFrame(props: Props) {
  const { controlId, label, icon, unit, trailing, help, error, disabled, filled, multiline, children, className } =
    props
  return (
    <div className={clsx('min-w-0', className)} data-field data-filled={filled || undefined}>
      <div className={clsx('relative flex items-center rounded-control', disabled ? 'bg-fill' : 'bg-field')}>
        {icon && (
          <Icon
            icon={icon}
            className={clsx(
              'pointer-events-none absolute left-3 text-muted',
              multiline && 'top-[11px] touch:top-[15px]',
            )}
          />
        )}
        {children}
        {unit && <span className="pr-3 text-[12px] font-semibold text-muted">{unit}</span>}
        {trailing && <span className="flex shrink-0 items-center pr-0.5">{trailing}</span>}
        <Outline label={label} error={Boolean(error)} disabled={disabled} />
        {label && <Label controlId={controlId} text={label} inset={Boolean(icon)} multiline={multiline} />}
      </div>
      {(error || help) && (
        <p
          id={`${controlId}-message`}
          className={clsx(
            'px-3 pt-1 text-[12px] leading-[1.35] text-pretty',
            error ? 'font-medium text-error-text' : 'text-muted',
          )}
        >
          {error || help}
        </p>
      )}
    </div>
  )
}

/** The border, open where the label stands on it. */
function Outline({ label, error, disabled }: { label?: string; error: boolean; disabled?: boolean }) {
  return (
    <fieldset
      aria-hidden
      className={clsx(
        'pointer-events-none absolute inset-x-0 -top-[5px] bottom-0 min-w-0 rounded-control border px-[9px] field-focus:border-2 field-focus:px-2',
        disabled ? 'border-transparent' : error ? 'border-error' : 'border-outline field-focus:border-brand',
      )}
    >
      <legend className="invisible h-[11px] max-w-0 overflow-hidden text-[13px] font-semibold whitespace-nowrap floated:max-w-full">
        {label && <span className="px-1">{label}</span>}
      </legend>
    </fieldset>
  )
}

type LabelProps = { controlId: string; text: string; inset: boolean; multiline?: boolean }

function Label({ controlId, text, inset, multiline }: LabelProps) {
  return (
    <label
      id={`${controlId}-label`}
      htmlFor={controlId}
      className={clsx(
        'pointer-events-none absolute max-w-[calc(100%-24px)] -translate-y-1/2 truncate text-[14px] leading-[1.3] font-medium text-secondary',
        'transition-[top,left,font-size] duration-100 floated:top-0 floated:left-3.5 floated:text-[13px] floated:font-semibold floated:text-brand-ink',
        inset ? 'left-10.5' : 'left-3',
        multiline ? 'top-5 touch:top-6' : 'top-1/2',
      )}
    >
      {text}
    </label>
  )
}
