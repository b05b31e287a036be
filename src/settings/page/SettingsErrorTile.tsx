/*
 * Shows a message in a callout with the error tone.
 */
import { OctagonAlert } from 'lucide-react'
import { OvCallout } from '../../ui/OvCallout'

export function SettingsErrorTile({ message }: { message: string }) {
  return <OvCallout icon={OctagonAlert} tone="err" title={message} />
}
