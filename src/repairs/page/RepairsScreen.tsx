/*
 * Lists the repairs and opens one by tap, search or scan. One query loads the list, and RepairList
 * then filters it in memory, by tab or, as soon as something is typed, by search words. Codes from
 * the camera and the hand scanner go to openByCode, which asks the host instead of searching the
 * loaded list. Every route to a repair ends in a page change, so the screen itself edits nothing.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import { formatDate } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { openBarcodeScanner } from '../../ui/openBarcodeScanner'
import { ScanButton } from '../../ui/ScanButton'
import { showAppSnack } from '../../ui/showAppSnack'
import { useHandScanner } from '../../ui/useHandScanner'
import {
  customerNameOf,
  customerPhoneOf,
  deviceLabel,
  isRepairLate,
  listAmount,
  type RepairJob,
  statusOf,
} from '../RepairJob'
import { isFinished, isToCollect, type RepairStatus } from '../RepairStatus'
import { RepairStatusChip } from './RepairStatusChip'
import { repairDeviceIcon } from './repairDeviceIcon'

/**
 * The workshop tab takes whatever the next two refuse, so a status that is neither finished nor to
 * be collected still has a place, and no repair is found under "Toutes" alone.
 */
const tabs: { tab: string; label: string; matches: (status: RepairStatus) => boolean }[] = [
  { tab: 'workshop', label: "À l'atelier", matches: status => !isFinished(status) && !isToCollect(status) },
  { tab: 'toCollect', label: 'À retirer', matches: isToCollect },
  { tab: 'done', label: 'Rendus', matches: isFinished },
  { tab: 'all', label: 'Toutes', matches: () => true },
]

const newRepair = () => openPage('/repairs/new')
const openRepair = (id: number) => openPage(`/repairs/${id}`)
const idOf = ({ repair }: RepairJob) => repair.id

/** The number on the slip or that of the device; says so when nothing has it. */
async function openByCode(code: string): Promise<void> {
  // Failures are handled in here, so the hand scanner can be given this function as it is.
  try {
    const id = await host.repairs.findByCode(code)
    if (id !== null) openRepair(id)
    else showAppSnack(`Aucune réparation pour « ${code} »`, { error: true })
  } catch (error) {
    showFailure(error)
  }
}

async function scanSlip(): Promise<void> {
  const code = await openBarcodeScanner("Scanner le bon de dépôt ou l'IMEI")
  // Without a code, as when the scan is given up, nothing is looked up and no message appears.
  if (code) await openByCode(code)
}

export function RepairsScreen() {
  const place = useRef<HTMLDivElement>(null)
  const repairs = useQuery({
    queryKey: [['repairs', 'customers', 'users'], 'list'],
    queryFn: () => host.repairs.list(),
  })
  // The scanner is attached at screen level, outside the loaded content, so it doesn't depend on
  // the list having arrived or holding anything.
  useHandScanner(place, openByCode)
  return (
    <OvPageScaffold
      title="Réparations"
      actions={
        <>
          <ScanButton tooltip="Scanner un bon de dépôt" action={scanSlip} />
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('repairs')} />
          <HeaderActionButton icon={Plus} label="Nouveau dépôt" primary action={newRepair} data-testid="repair-new" />
        </>
      }
    >
      <div ref={place} className="h-full">
        <OvLoaded query={repairs} failure="Impossible de charger les réparations">
          {repairs =>
            repairs.length > 0 ? (
              <RepairList repairs={repairs} />
            ) : (
              <OvEmptyState
                pattern="corner"
                title="Aucune réparation"
                text="Enregistrez les appareils déposés par vos clients (téléphones, ordinateurs, TV…), suivez chaque étape, utilisez les pièces de votre stock et imprimez le bon de dépôt et le bon de sortie."
                action={<OvButton label="Nouveau dépôt" icon={Plus} variant="secondary" action={newRepair} />}
              />
            )
          }
        </OvLoaded>
      </div>
    </OvPageScaffold>
  )
}

/**
 * The search text and the chosen tab live here, below OvLoaded, and start afresh whenever this
 * component is mounted again.
 */
function RepairList({ repairs }: { repairs: RepairJob[] }) {
  const [search, setSearch] = useState('')
  const [chosenTab, setTab] = useState('workshop')
  const query = search.trim()
  const words = searchWords(search)
  // A match is certain: the state starts at "workshop" and is set only to tab values taken from
  // this same array.
  const { matches } = tabs.find(({ tab }) => tab === chosenTab)!
  // A search ignores the tab and looks through all loaded repairs. With "Rendus" chosen, typing a
  // customer's name also finds devices still in the workshop; clearing the field returns to
  // "Rendus", as the choice is kept. The trimmed text decides, so spaces alone don't count as a
  // search.
  const shown = repairs.filter(job => (query ? repairMatches(job, words) : matches(statusOf(job))))

  /** A number typed whole opens its repair, however old. */
  async function openTyped() {
    // Runs on Enter and asks the host, so it can reach a repair that the loaded list lacks.
    // Finding nothing stays silent, unlike a scan, because the filtered list below already answers
    // what was typed. After a failure has been shown there is no id either, and the page stays.
    const id = await host.repairs.findByCode(search).catch(showFailure)
    if (id) openRepair(id)
  }

  // The tab chips are hidden during a search, when they would have no effect. Their counts are
  // taken over all loaded repairs and not over the rows on show. The list's choice value joins tab
  // and query, so it changes with either of them.
  return (
    <div className="flex h-full flex-col gap-3 p-3 pb-0">
      <OvSearchField
        hint="N° de dépôt, client, téléphone, IMEI, modèle…"
        value={search}
        onChange={setSearch}
        onKeyDown={({ key }) => key === 'Enter' && openTyped()}
        data-testid="repair-search"
      />
      {!query && (
        <div className="flex shrink-0 gap-2 overflow-x-auto [scrollbar-width:none]">
          {tabs.map(({ tab, label, matches }) => (
            <OvFilterChip
              key={tab}
              label={`${label} (${repairs.filter(job => matches(statusOf(job))).length})`}
              hue="sky"
              selected={tab === chosenTab}
              action={() => setTab(tab)}
              data-testid={`repair-tab-${tab}`}
            />
          ))}
        </div>
      )}
      {shown.length > 0 ? (
        <OvVirtualList
          rows={shown}
          choice={`${chosenTab} ${query}`}
          keyOf={idOf}
          rowHeight={92}
          className="min-h-0 flex-1"
        >
          {job => <RepairRow job={job} />}
        </OvVirtualList>
      ) : (
        <OvEmptyState pattern="centre" title={query ? 'Aucun résultat' : 'Aucune réparation ici'} />
      )}
    </div>
  )
}

/**
 * Descriptive texts and identifying numbers are passed as two separate groups, so a new searchable
 * field has to be put in the group it belongs to. The reference, phone and serial number form the
 * second one.
 */
function repairMatches(job: RepairJob, words: string[]): boolean {
  const { reference, serialNumber, brand, model, deviceType, problem } = job.repair
  const texts = [customerNameOf(job), brand, model, deviceType, problem]
  return matchesSearch(searchableText(texts, [reference, customerPhoneOf(job), serialNumber]), words)
}

function RepairRow({ job }: { job: RepairJob }) {
  const { id, reference, createdAt, promisedAt, problem, deviceType } = job.repair
  // Missing parts are false or empty and are filtered out before joining, so a repair without a
  // technician or a promised date leaves no stray dot. The promised date also goes once the repair
  // is finished, when it no longer says anything useful.
  const details = [
    reference,
    `déposé ${formatDate(createdAt)}`,
    promisedAt && !isFinished(statusOf(job)) && `prévu ${formatDate(promisedAt)}`,
    job.technicianName,
  ]
  // An amount of zero is left out, so that the row doesn't read as a price of nothing.
  const amount = listAmount(job)
  return (
    <OvListRow
      card
      className="mb-2"
      style={isRepairLate(job) ? { borderColor: 'var(--error)' } : undefined}
      leading={<OvIconBadge icon={repairDeviceIcon(deviceType)} hue="sky" size={44} />}
      title={`${deviceLabel(job)} — ${customerNameOf(job)}`}
      detail={[problem, details.filter(Boolean).join('  ·  ')]}
      trailing={
        <>
          {amount > 0 && <OvMoneyText amount={amount} size={15} />}
          <RepairStatusChip job={job} />
        </>
      }
      action={() => openRepair(id)}
      data-testid={`repair-${id}`}
    />
  )
}
