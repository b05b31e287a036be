import { useId } from 'react'
import { OvSwitch } from './OvSwitch'

interface SwitchRowProps {
  title: string
  subtitle?: string
  checked: boolean
  onChange: (checked: boolean) => void
  'data-testid'?: string
}

/** A switch with what it means; a press anywhere on the row turns it. */
export function SwitchRow({ title, subtitle, ...control }: SwitchRowProps) {
  const id = useId()
  return (
    <label htmlFor={id} className="flex items-center gap-4">
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-strong">{title}</span>
        {subtitle && <span className="block body-12.5 text-secondary">{subtitle}</span>}
      </span>
      <OvSwitch id={id} {...control} />
    </label>
  )
}
