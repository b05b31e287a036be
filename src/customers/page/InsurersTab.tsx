/*
 * Shows the insurers with their usual terms, one row each, and opens the form dialog on the one
 * that is pressed. The list from useInsurers is drawn unfiltered: an inactive insurer gets a chip
 * instead of being hidden, so it can still be opened and switched on again. The id that the dialog
 * gives back is not used here.
 */
import { Pencil } from 'lucide-react'
import { formatQuantity } from '../../common/format'
import type { Insurer } from '../../data/db/tables'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { CoverageScope, coverageScopeOf, InsurerKind, insurerDisplayName, insurerKindOf } from '../insurers'
import { showInsurerFormDialog } from './InsurerFormDialog'
import { insurerIcon } from './insurerIcon'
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
  // The first three parts are present on every row. The two conditions add their text only when
  // they hold, as false is filtered out before the parts are joined.
  const details = [
    InsurerKind[insurerKindOf(insurer)],
    CoverageScope[coverageScopeOf(insurer)],
    `règlement à ${paymentTermDays} jours`,
    requiresVoucher && 'bon obligatoire',
    usesReferencePrice && 'tarif de référence',
  ]
  // With no short name the full name stands alone; otherwise it follows the display name, so that
  // both can be recognised.
  return (
    <OvListRow
      card
      leading={<OvIconBadge icon={insurerIcon(insurer)} hue="teal" size={40} />}
      title={shortName === null ? name : `${insurerDisplayName(insurer)} · ${name}`}
      detail={details.filter(Boolean).join(' · ')}
      trailing={
        <>
          <span className="font-bold tabular-nums">{formatQuantity(defaultRate)} %</span>
          {!isActive && <OvChip label="Inactif" />}
        </>
      }
      mark={Pencil}
      action={() => showInsurerFormDialog(insurer)}
      data-testid={`insurer-${id}`}
    />
  )
}
