/*
 * An icon button that gives way to a spinner while its search runs, so that it can't be pressed a
 * second time meanwhile.
 */
import type { LucideIcon } from 'lucide-react'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSpinner } from '../../ui/OvSpinner'

interface SearchButtonProps {
  label: string
  icon: LucideIcon
  busy: boolean
  action: () => void
}

/** Beside the field whose choices it looks for. */
export function SearchButton({ busy, ...button }: SearchButtonProps) {
  if (!busy) return <OvIconButton {...button} />
  return (
    <span className="grid size-10 place-items-center touch:size-12">
      <OvSpinner size={18} />
    </span>
  )
}
