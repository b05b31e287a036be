import clsx from 'clsx'
import type { ReactNode } from 'react'

type Props = { label?: string; disabled?: boolean; className?: string; children: ReactNode }

/** The text after a tick box, radio button or switch; a press on it is a press on the control. */
export function ChoiceLabel({ label, disabled, className, children }: Props) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
    <label
      className={clsx(
        'inline-flex min-h-8 max-w-full items-center gap-2 touch:min-h-11',
        disabled && 'text-disabled',
        className,
      )}
    >
      {children}
      {label && <span className="min-w-0">{label}</span>}
    </label>
  )
}
