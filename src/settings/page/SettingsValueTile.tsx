/*
 * Shows the current value and a pencil at the end of a row that is a button as a whole.
 */
import { Pencil } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { SettingsRow, type SettingsRowProps } from './SettingsRow'

/** A value that a press opens for editing. */
export function SettingsValueTile({ value, ...row }: SettingsRowProps & { value: string; action: () => void }) {
  // The pencil has no handler: action travels in row and takes the press.
  return (
    <SettingsRow
      {...row}
      trailing={
        <span className="flex shrink-0 items-center gap-2 text-muted">
          <span className="body-13 rounded-full bg-fill px-3 py-1 font-semibold text-strong tabular-nums">{value}</span>
          <Icon icon={Pencil} size={16} />
        </span>
      }
    />
  )
}
