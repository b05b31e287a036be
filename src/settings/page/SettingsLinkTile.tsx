import { ChevronRight } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { OvSpinner } from '../../ui/OvSpinner'
import { SettingsRow, type SettingsRowProps } from './SettingsRow'

type Props = SettingsRowProps & {
  action: () => void
  /** It is being done, and can't be asked for again meanwhile. */
  busy?: boolean
  disabled?: boolean
}

/** A row that leads elsewhere, or to something being done. */
export function SettingsLinkTile({ busy, disabled, ...row }: Props) {
  return (
    <SettingsRow
      {...row}
      disabled={busy || disabled}
      trailing={busy ? <OvSpinner size={18} /> : <Icon icon={ChevronRight} className="text-muted" />}
    />
  )
}
