import { Pencil } from 'lucide-react'
import { formatQuantity } from '../../common/format'
import type { Insurer } from '../../data/db/tables'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { CoverageScope, coverageScopeOf, InsurerKind, insurerDisplayName, insurerKindOf } from '../insurers'
import { showInsurerFormDialog } from './InsurerFormDialog'
import { insurerIcon } from './insurerIcon'
import { PressableCard } from './PressableCard'
import { useInsurers } from './useInsurers'

export function InsurersTab() {
  return (
    <OvLoaded query={useInsurers()} failure="Lecture impossible">
      {insurers => (
        <div className="flex flex-col gap-2">
          {insurers.map(insurer => (
            <InsurerCard key={insurer.id} insurer={insurer} />
          ))}
        </div>
      )}
    </OvLoaded>
  )
}

function InsurerCard({ insurer }: { insurer: Insurer }) {
  const { id, name, shortName, paymentTermDays, requiresVoucher, usesReferencePrice, isActive, defaultRate } = insurer
  const details = [
    InsurerKind[insurerKindOf(insurer)],
    CoverageScope[coverageScopeOf(insurer)],
    `règlement à ${paymentTermDays} jours`,
    requiresVoucher && 'bon obligatoire',
    usesReferencePrice && 'tarif de référence',
  ]
  return (
    <PressableCard action={() => showInsurerFormDialog(insurer)} data-testid={`insurer-${id}`}>
      <OvIconBadge icon={insurerIcon(insurer)} hue="teal" size={40} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-strong">
          {shortName === null ? name : `${insurerDisplayName(insurer)} · ${name}`}
        </span>
        <span className="block truncate body-13 text-muted">{details.filter(Boolean).join(' · ')}</span>
      </span>
      {!isActive && <OvChip label="Inactif" />}
      <span className="shrink-0 font-bold tabular-nums">{formatQuantity(defaultRate)} %</span>
      <Icon icon={Pencil} className="text-muted" />
    </PressableCard>
  )
}
