/*
 * Draws a pill with a label and a cross that removes it; the label is a button too when an action
 * is given.
 */
import { X } from 'lucide-react'
import { Icon } from '../../ui/Icon'

interface RemovableChipProps {
  label: string
  /** Without it the chip can only be removed. */
  action?: () => void
  /** Tooltip of the cross. */
  removeLabel: string
  /**
   * Called at once on a click. A caller that wants a confirmation asks for it in here, as the
   * setup screen does for tables.
   */
  remove: () => void
}

export function RemovableChip({ label, action, removeLabel, remove }: RemovableChipProps) {
  // Shared by both forms of the label, so that a chip keeps its size with or without an action.
  const text = 'flex h-full min-w-0 items-center rounded-l-full pr-1 pl-3.5 text-[13px] font-medium touch:text-[14px]'
  // The label and the cross are siblings because HTML allows no button inside another.
  return (
    <span className="inline-flex h-9 max-w-full items-center rounded-full border border-control bg-surface touch:h-11">
      {action ? (
        <button type="button" onClick={action} className={`${text} hover:text-strong`}>
          <span className="truncate">{label}</span>
        </button>
      ) : (
        <span className={text}>
          <span className="truncate">{label}</span>
        </span>
      )}
      <button
        type="button"
        aria-label={removeLabel}
        data-tooltip={removeLabel}
        onClick={remove}
        className="flex h-full w-9 shrink-0 items-center justify-center rounded-r-full text-muted hover:text-error-text touch:w-11"
      >
        <Icon icon={X} size={14} />
      </button>
    </span>
  )
}
