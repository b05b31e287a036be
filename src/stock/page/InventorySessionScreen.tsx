/*
 * Runs the inventory whose id is in the route: it loads the detail, offers the steps its status
 * allows and lists the lines to be counted. The detail query gives the name, status, summary and
 * first lines, and useInventoryLines goes on from those to the whole list. Pressed rows and
 * scanned codes go through one promise chain, so that they are worked off in order. Search and
 * filter are state of this page and narrow only what is shown, not what a scan can find.
 */
import { useQuery } from '@tanstack/react-query'
import { Boxes, ClipboardCheck, type LucideIcon, TriangleAlert } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { formatCount, plural } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useWork } from '../../link/page/useWork'
import { keepTyping } from '../../ui/keepTyping'
import { fromHere, go, goBack, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvLoading } from '../../ui/OvLoading'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvProgressBar } from '../../ui/OvProgressBar'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showAppSnack } from '../../ui/showAppSnack'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import type { OvTone } from '../../ui/tokens'
import { useHandScanner } from '../../ui/useHandScanner'
import type { InventoryDetail } from '../host/InventoryRepository'
import { filteredLines, type InventoryLineView, type InventorySummary, type LineFilter } from '../inventory'
import { CountLineDialog } from './CountLineDialog'
import { InventoryLineList } from './InventoryLineList'
import { countTyped, findLine, unusualCounts, useInventoryLines } from './inventoryLines'

/**
 * Shared by the two queries, the one of the detail and the one of the lines.
 */
const failure = "Impossible de charger l'inventaire"

/**
 * A query that succeeds without an inventory is told apart from one that fails: it gets its own
 * empty state, with a way back to the list. Until there is data the title is a general one and no
 * steps are offered.
 */
export function InventorySessionScreen() {
  const id = useRouteId() as number
  const detail = useQuery({ queryKey: [['inventories'], id], queryFn: () => host.inventories.detail(id) })
  return (
    <OvPageScaffold
      title={detail.data?.inventory.name ?? 'Inventaire'}
      backRoute="/inventory"
      actions={detail.data && <InventoryActions {...detail.data} />}
    >
      <OvLoaded query={detail} failure={failure}>
        {detail =>
          detail ? (
            <InventoryCount {...detail} />
          ) : (
            <OvEmptyState
              title="Inventaire introuvable"
              pattern="centre"
              action={<OvButton label="Retour" variant="secondary" action={() => go('/inventory')} />}
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/** The steps that the inventory can take from where it is. */
function InventoryActions({ inventory: { id, status }, summary: { differences } }: InventoryDetail) {
  const recording = useRecording()
  // One busy state covers all the steps, so cancelling is disabled while completing runs, and the
  // other way round.
  const { busy, run } = useWork()

  // The answer has three values: true adjusts the stock, false completes without adjusting, and
  // undefined, from the button without an answer, does nothing. That is why it is compared with
  // false and undefined; a plain truth test would take leaving the dialog for "Sans ajuster".
  async function complete() {
    // The message is awaited before the dialog opens, and unusualCounts needs all lines for it. It
    // is undefined when no count looks mistyped.
    const adjust = await showChoiceDialog(
      'Terminer et ajuster le stock ?',
      [
        { label: 'Annuler', variant: 'ghost' },
        { label: 'Sans ajuster', variant: 'secondary', answer: false },
        { label: 'Ajuster', answer: true },
      ],
      await unusualCounts(id),
    )
    // Asked a second time only if something would be lost: with 3 differences the user must
    // confirm, with 0 the inventory is completed at once.
    if (adjust === false && differences > 0 && !(await mayLeaveStock(differences))) return
    if (adjust !== undefined) await run(() => recording.inventories.complete(id, adjust))
  }

  async function cancel() {
    const isSure = await showChoiceDialog('Annuler ?', [
      { label: 'Non', variant: 'ghost' },
      { label: 'Oui', variant: 'danger', answer: true },
    ])
    if (!isSure) return
    // Called before the request is sent, since the user may go elsewhere during the wait. goBack
    // is handed to it only once the cancelling has succeeded, so a failure doesn't lead away from
    // the inventory.
    const leadOn = fromHere()
    await run(() => host.inventories.cancel(id).then(() => leadOn(() => goBack('/inventory'))))
  }

  if (status === 'draft') {
    return <OvButton label="Démarrer" busy={busy} action={() => run(() => host.inventories.start(id))} />
  }
  // Completed and cancelled inventories have no further step.
  if (status !== 'in_progress') return null
  return (
    <>
      <OvButton label="Annuler" variant="dangerGhost" disabled={busy} action={cancel} />
      <OvButton label="Terminer" busy={busy} action={complete} />
    </>
  )
}

/** The count can't be taken up again. */
const mayLeaveStock = (differences: number) =>
  showConfirmDialog({
    title: 'Terminer sans ajuster ?',
    message: `${formatCount(differences)} écart${plural(differences)} : le stock reste comme il est, et cet inventaire ne pourra plus le corriger.`,
    confirm: 'Terminer sans ajuster',
    danger: true,
  })

function InventoryCount({ inventory: { id, status }, summary, firstLines }: InventoryDetail) {
  const [search, setSearch] = useState('')
  const [lineFilter, setLineFilter] = useState<LineFilter>('all')
  const lines = useInventoryLines(id, firstLines)
  // Filters again only when the lines, the search or the filter change. Before any data it works
  // on an empty list.
  const shown = useMemo(() => filteredLines(lines.data ?? [], search, lineFilter), [lines.data, search, lineFilter])
  // Decides what a press and a scan do: in any other status the rows are disabled, and a scan only
  // puts the label of its article into the search.
  const isCounting = status === 'in_progress'

  /** One article is counted after the other. */
  const turn = useRef(Promise.resolve())
  // Puts work behind whatever is still waiting. The catch belongs inside the chain: if a rejected
  // promise were kept in turn, each later then would skip its work, and one failed count would
  // stop all that follow.
  const inTurn = (work: () => Promise<void>) => {
    turn.current = turn.current.then(work).catch(showFailure)
  }
  // Its promise lasts as long as the dialog, which holds up the next work in the queue. The dialog
  // gets scan as well, so a code read while it is open joins the same queue.
  const count = (line: InventoryLineView, typed = '') =>
    showDialog(close => <CountLineDialog {...{ line, typed, scan }} close={() => close()} />)

  /** A code waits its turn, and what is typed from then on belongs to its article. */
  const lastScan = useRef<() => string>(undefined)
  // Say A is scanned, 12 is typed and B is scanned before A has its turn. A is no longer the last
  // scan, so its 12 is counted without a dialog; had nothing been typed, A would be passed over. B
  // is the last and gets the dialog, filled with what was typed since. If counting the 12 fails,
  // the dialog for A opens with that text.
  function scan(code: string) {
    // Must run at the moment of the scan, not inside the queued work, or the keys pressed while
    // waiting would not be kept for this article.
    const typedAhead = keepTyping()
    // Compared by identity later on, so each scan needs a function of its own.
    lastScan.current = typedAhead
    inTurn(async () => {
      // Looks through all lines of the inventory, waiting for them if need be, so neither the
      // filter nor the first lines limit what can be scanned.
      const line = await findLine(id, code)
      // Read only after the line is found, so that keys pressed during the search still count.
      const typed = typedAhead()
      if (!line) showAppSnack(`Aucun article ne correspond à « ${code} »`, { tone: 'warn' })
      else if (!isCounting) setSearch(line.label)
      else if (lastScan.current === typedAhead) await count(line, typed)
      // The next article has been scanned since: nothing more is typed for this one.
      else if (typed) await countTyped(line, typed).catch(() => count(line, typed))
    })
  }
  const place = useRef<HTMLDivElement>(null)
  useHandScanner(place, scan)

  // The key of the list joins filter and search, so changing either mounts a new list instead of
  // keeping the old scroll position. If nothing matches while only the first lines are there,
  // loading is shown rather than "Aucun article", since the match may be among the lines still to
  // come.
  return (
    <div ref={place} className="flex h-full flex-col gap-3 p-3">
      <SummaryCard {...summary} />
      {(status === 'draft' || isCounting || summary.total > 0) && (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <OvSearchField hint="Rechercher..." value={search} onChange={setSearch} className="min-w-60 flex-1" />
          <LineFilterChips {...summary} selected={lineFilter} select={setLineFilter} />
        </div>
      )}
      <OvSectionCard spacing={0} className="min-h-60 flex-1 overflow-hidden">
        <OvLoaded query={lines} failure={failure}>
          {() =>
            shown.length > 0 ? (
              <InventoryLineList
                key={`${lineFilter} ${search}`}
                lines={shown}
                count={isCounting ? line => inTurn(() => count(line)) : undefined}
              />
            ) : lines.isPlaceholderData ? (
              <OvLoading />
            ) : (
              <OvEmptyState title={status === 'draft' ? "Démarrez l'inventaire" : 'Aucun article'} pattern="corner" />
            )
          }
        </OvLoaded>
      </OvSectionCard>
    </div>
  )
}

/**
 * The progress is a fraction from 0 to 1: 0.375 reads as 37.5%.
 */
function SummaryCard({ total, counted, differences, progress }: InventorySummary) {
  return (
    <OvSectionCard spacing={16}>
      <div className="grid grid-cols-3 gap-3">
        <InventoryStatTile icon={Boxes} tone="brand" label="Total" value={total} />
        <InventoryStatTile icon={ClipboardCheck} tone="ok" label="Comptés" value={counted} />
        <InventoryStatTile
          icon={TriangleAlert}
          tone={differences > 0 ? 'warn' : 'neutral'}
          label="Écarts"
          value={differences}
        />
      </div>
      <div className="mt-3 flex items-center gap-3">
        <OvProgressBar label="Articles comptés" value={progress} className="flex-1" />
        <span className="body-13 text-secondary tabular-nums">{(progress * 100).toFixed(1)}% complété</span>
      </div>
    </OvSectionCard>
  )
}

type StatTileProps = { icon: LucideIcon; tone: OvTone; label: string; value: number }

function InventoryStatTile({ icon, tone, label, value }: StatTileProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <OvIconBadge icon={icon} hue="orange" tone={tone} size={40} />
      <div>
        <div className="figure-22">{formatCount(value)}</div>
        <div className="body-12.5 text-secondary">{label}</div>
      </div>
    </div>
  )
}

type FilterChipsProps = InventorySummary & { selected: LineFilter; select: (filter: LineFilter) => void }

/**
 * The numbers come from the summary, not from the lines shown, so a search doesn't change them.
 * What is left to count is derived: with 40 in total and 15 counted, the chip says 25.
 */
function LineFilterChips({ total, counted, differences, selected, select }: FilterChipsProps) {
  const chips: [LineFilter, string, OvTone, number][] = [
    ['all', 'Tous', 'brand', total],
    ['pending', 'À compter', 'brand', total - counted],
    ['counted', 'Comptés', 'ok', counted],
    ['difference', 'Écarts', 'warn', differences],
  ]
  return (
    <div className="flex flex-wrap gap-2">
      {chips.map(([filter, label, tone, count]) => (
        <OvFilterChip
          key={filter}
          label={label}
          tone={tone}
          count={count}
          selected={filter === selected}
          action={() => select(filter)}
        />
      ))}
    </div>
  )
}
