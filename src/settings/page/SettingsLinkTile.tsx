import { ChevronRight } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { SettingsRow, type SettingsRowProps } from './SettingsRow'

/** A row that leads elsewhere. */
export function SettingsLinkTile(props: SettingsRowProps & { action: () => void }) {
  return <SettingsRow {...props} trailing={<Icon icon={ChevronRight} className="text-muted" />} />
}
