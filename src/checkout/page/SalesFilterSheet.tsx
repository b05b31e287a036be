/*
 * Lets the user choose the period and the seller for the list of sales. The sheet works on a draft
 * and hands it over only when it is applied; closing it gives nothing back. Resetting doesn't
 * touch the draft but answers at once with today and no seller. In a custom period `to` is the
 * start of the day after the last one, while the picker and the text show the last day itself.
 */
import { CalendarDays, SlidersHorizontal, X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useActiveUsers } from '../../auth/page/useActiveUsers'
import { usePermissionSet } from '../../auth/page/useAuth'
import { startOfDay } from '../../common/days'
import { formatDate } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSheet } from '../../ui/OvSheet'
import { OvSpinner } from '../../ui/OvSpinner'
import { pickDateRange } from '../../ui/pickDateRange'
import { showDialog } from '../../ui/showDialog'
import { type SalesFilter, SalesPeriod } from '../SalesFilter'

/** Gives the new filter; nothing when the user leaves the old one. */
export const chooseSalesFilter = (filter: SalesFilter) =>
  showDialog<SalesFilter>(close => <SalesFilterSheet filter={filter} close={close} />)

/**
 * The chips follow the order in which SalesPeriod declares its keys. The cast is needed because
 * Object.keys is typed as plain strings.
 */
const periods = Object.keys(SalesPeriod) as SalesPeriod[]

function SalesFilterSheet({ filter, close }: { filter: SalesFilter; close: (filter?: SalesFilter) => void }) {
  const [{ period, from, to, userId }, setDraft] = useState(filter)
  // Merges into the latest draft, not the one of this render, which matters after the wait for the
  // date picker. Choosing a preset period leaves from and to in place, so the picker opens on the
  // last range again.
  const change = (changes: Partial<SalesFilter>) => setDraft(draft => ({ ...draft, ...changes }))

  async function pickCustomRange() {
    const now = new Date()
    // Picking 3 to 5 March stores 6 March as `to`; opening the picker again takes one day off and
    // shows 5 March. Both shifts, and the one in the text below, have to change together. Without
    // a stored range it proposes the last seven days up to now.
    const range = await pickDateRange({
      first: new Date(2020, 0, 1),
      last: startOfDay(now, 1),
      initial: from && to ? { start: from, end: startOfDay(to, -1) } : { start: startOfDay(now, -7), end: now },
    })
    // Leaving the picker without a range keeps the draft, including the period selected before.
    if (range) change({ period: 'custom', from: range.start, to: startOfDay(range.end, 1) })
  }

  // usePermissionSet is a hook called within the markup. It runs at each render and must not be
  // moved behind a condition.
  return (
    <OvSheet
      title="Filtrer les ventes"
      icon={<OvIconBadge icon={SlidersHorizontal} hue="officine" size={36} />}
      trailing={
        <>
          <OvButton label="Réinitialiser" variant="ghost" size="small" action={() => close({ period: 'today' })} />
          <OvIconButton icon={X} label="Fermer" action={() => close()} />
        </>
      }
      onClose={() => close()}
    >
      <div className="flex flex-col gap-5">
        <Choice title="Période">
          {periods.map(choice => (
            <OvFilterChip
              key={choice}
              label={SalesPeriod[choice]}
              icon={choice === 'custom' ? CalendarDays : undefined}
              selected={choice === period}
              action={() => (choice === 'custom' ? pickCustomRange() : change({ period: choice }))}
            />
          ))}
        </Choice>
        {period === 'custom' && from && to && (
          <div className="flex items-center gap-3 rounded-control border border-card px-3 py-2">
            <Icon icon={CalendarDays} className="text-muted" />
            <span className="flex-1 tabular-nums">
              {formatDate(from)} - {formatDate(startOfDay(to, -1))}
            </span>
            <OvButton label="Modifier" variant="ghost" size="small" action={pickCustomRange} />
          </div>
        )}
        {usePermissionSet().allows('sales.view_all') && (
          <SellerChoice userId={userId} choose={userId => change({ userId })} />
        )}
        <OvButton label="Appliquer les filtres" expand action={() => close({ period, from, to, userId })} />
      </div>
    </OvSheet>
  )
}

function SellerChoice({ userId, choose }: { userId?: number; choose: (userId?: number) => void }) {
  const { data: sellers, error } = useActiveUsers()
  // The spinner shows only while there is neither a list nor an error. Pressing the selected
  // seller again clears the choice, as "Tous" does; undefined stands for all sellers.
  return (
    <Choice title="Utilisateur">
      {error && `Erreur: ${error.message}`}
      {!error && !sellers && <OvSpinner size={20} />}
      {sellers && (
        <OvFilterChip label="Tous" hue="rose" selected={userId === undefined} action={() => choose(undefined)} />
      )}
      {sellers?.map(({ id, name }) => (
        <OvFilterChip
          key={id}
          label={name}
          hue="rose"
          selected={id === userId}
          action={() => choose(id === userId ? undefined : id)}
        />
      ))}
    </Choice>
  )
}

const Choice = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h3 className="mb-2 body-13 font-semibold text-secondary">{title}</h3>
    <div className="flex flex-wrap gap-2">{children}</div>
  </section>
)
