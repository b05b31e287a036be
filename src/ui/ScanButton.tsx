/*
 * Settles the icon and test id of the scan button; the tooltip goes to `OvIconButton` as its
 * label.
 */
import { ScanLine } from 'lucide-react'
import { OvIconButton } from './OvIconButton'

interface Props {
  /** Opens the camera scanner. */
  action: () => void
  tooltip?: string
  compact?: boolean
}

export function ScanButton({ action, tooltip = 'Scanner avec la caméra', compact }: Props) {
  return <OvIconButton icon={ScanLine} label={tooltip} action={action} compact={compact} data-testid="scan-button" />
}
