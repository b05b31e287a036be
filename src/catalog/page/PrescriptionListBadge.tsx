import { ShieldAlert } from 'lucide-react'
import { OvChip } from '../../ui/OvChip'
import type { OvTone } from '../../ui/tokens'
import { PrescriptionList, prescriptionListFromName } from '../PrescriptionList'

const tones: Partial<Record<PrescriptionList, OvTone>> = { list1: 'err', list2: 'info', narcotic: 'err' }

/** Names the list of a medicine; nothing for one that needs no prescription. */
export function PrescriptionListBadge({ list }: { list: string | null }) {
  const known = prescriptionListFromName(list)
  if (known === 'none') return null
  const icon = known === 'narcotic' ? ShieldAlert : undefined
  return <OvChip label={PrescriptionList[known].label} tone={tones[known]} icon={icon} />
}
