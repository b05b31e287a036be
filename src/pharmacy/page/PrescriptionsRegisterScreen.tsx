/*
 * Shows the register with a text search, a choice of period and a choice of filter, and offers to
 * print it. The three choices live in one search object: a control merges its edit into it, the
 * register hook turns it into rows and counts, and printing sends the same object to the host.
 * Rows go to a virtual list; without any, an empty state offers to widen the period.
 */
import { Printer } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { host } from '../../link/page/host'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { PrescriptionView } from '../PrescriptionView'
import { matchesFilter, mostShown, RegisterFilter, RegisterPeriod, type RegisterSearch } from '../RegisterSearch'
import { PrescriptionRegisterRow } from './PrescriptionRegisterRow'
import { usePrescriptionsRegister } from './usePrescriptionsRegister'
import { useRegisterPrinting } from './useRegisterPrinting'

/**
 * Defined outside the component, so the list gets the same function at each render.
 */
const keyOf = ({ prescription }: PrescriptionView) => prescription.id

/** Every prescription served, as the law wants them kept. */
export function PrescriptionsRegisterScreen() {
  const [search, setSearch] = useState<RegisterSearch>({ period: 'month', filter: 'all', query: '' })
  const { period, filter, query } = search
  // Merges into the search of the current render, so two calls in one handler would lose the first
  // edit. A filter chip that also moves the period therefore passes both in one call.
  const change = (edit: Partial<RegisterSearch>) => setSearch({ ...search, ...edit })
  const { last, renewable, found } = usePrescriptionsRegister(search)
  const showAll = () => change({ period: 'all' })
  // The header button gets print only once found holds a row; before that, or with no result, its
  // action is undefined.
  const { busy, print } = useRegisterPrinting(() => host.prescriptions.print(search))

  return (
    <OvPageScaffold
      title="Ordonnances"
      backRoute="/dashboard"
      actions={
        <HeaderActionButton
          icon={Printer}
          label="Ordonnancier"
          busy={busy}
          action={found.data?.length ? print : undefined}
          data-testid="print-ordonnancier"
        />
      }
    >
      <div className="flex h-full flex-col">
        <div className="flex shrink-0 flex-wrap items-center gap-3 p-3 pb-0">
          <OvSearchField
            hint="Patient, prescripteur, médicament, numéro"
            value={query}
            onChange={query => change({ query })}
            className="w-92"
            data-testid="rx-search"
          />
          <Choices labels={RegisterPeriod}>
            {(key, label) => (
              <OvFilterChip key={key} label={label} selected={key === period} action={() => change({ period: key })} />
            )}
          </Choices>
        </div>
        <div className="flex shrink-0 flex-wrap gap-2 p-3">
          <Choices labels={RegisterFilter}>
            {(key, label) => {
              // True when the renewable chip speaks for all periods: its number is then renewable,
              // and pressing it also sets the period to all, so the list agrees with the number.
              // With period month and filter all it is true. If the period is narrowed to month
              // once the chip is selected, it turns false and the chip counts within last like the
              // others.
              const isOfAll = key === 'renewable' && (key !== filter || period === 'all')
              return (
                <OvFilterChip
                  key={key}
                  label={label}
                  hue="cyan"
                  {...(isOfAll ? { count: renewable } : key !== 'all' && countOf(key, last))}
                  selected={key === filter}
                  action={() => change({ filter: key, period: isOfAll ? 'all' : period })}
                />
              )
            }}
          </Choices>
        </div>
        <div className="min-h-0 flex-1">
          <OvLoaded query={found} failure="Impossible de charger les ordonnances">
            {views =>
              views.length > 0 ? (
                <OvVirtualList
                  rows={views}
                  choice={`${period} ${filter} ${query}`}
                  keyOf={keyOf}
                  rowHeight={110}
                  head={views.length === mostShown && <OnlyLastOnes />}
                  className="h-full px-3"
                >
                  {view => <PrescriptionRegisterRow view={view} />}
                </OvVirtualList>
              ) : (
                <NothingShown isEmpty={last?.length === 0} period={period} showAll={showAll} />
              )
            }
          </OvLoaded>
        </div>
      </div>
    </OvPageScaffold>
  )
}

/** Older ones than the last aren't counted. */
function countOf(filter: RegisterFilter, last?: PrescriptionView[]) {
  // Stays undefined until last has loaded, so that a chip doesn't claim 0 too early.
  const count = last?.filter(view => matchesFilter(view, filter)).length
  const atLeast = last?.length === mostShown
  // With mostShown rows in last, older ones may have been left out and the count is a lower bound:
  // 12 matches mean at least 12, while 0 would tell nothing and becomes undefined. With fewer rows
  // the count is exact, and a 0 is kept.
  return { count: atLeast ? count || undefined : count, atLeast }
}

interface ChoicesProps<Key extends string> {
  labels: Record<Key, string>
  children: (key: Key, label: string) => ReactNode
}

function Choices<Key extends string>({ labels, children }: ChoicesProps<Key>) {
  // The chips follow the order in which the keys of the record are written. The function given
  // must set a React key on what it returns, as the results form an array.
  return (
    <div className="flex flex-wrap gap-2">{(Object.keys(labels) as Key[]).map(key => children(key, labels[key]))}</div>
  )
}

const OnlyLastOnes = () => (
  <p className="pb-2 body-13 text-muted">
    Les {mostShown} dernières ordonnances. La recherche et l'ordonnancier imprimé portent sur toutes.
  </p>
)

interface NothingShownProps {
  /**
   * Tells a period without prescriptions from a search without a match: true when last has loaded
   * and is empty, false while it is still undefined.
   */
  isEmpty: boolean
  period: RegisterPeriod
  showAll: () => void
}

function NothingShown({ isEmpty, period, showAll }: NothingShownProps) {
  const isAll = period === 'all'
  // False when the period is already all, as there is nothing wider to offer.
  const action = !isAll && <OvButton label="Voir toutes les périodes" variant="secondary" action={showAll} />
  const arrival = 'Les ordonnances saisies à la caisse arrivent ici.'
  return isEmpty ? (
    <OvEmptyState
      pattern="corner"
      title="Aucune ordonnance"
      text={isAll ? arrival : `Période affichée : « ${RegisterPeriod[period]} ».`}
      action={action}
    />
  ) : (
    <OvEmptyState
      pattern="centre"
      title="Aucun résultat"
      text="Essayez une autre période ou un autre mot."
      action={action}
    />
  )
}
