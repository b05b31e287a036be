/*
 * Detail page of one repair: it loads the job by the id in the route and hands that same job to
 * the header menus, the banners and the cards. The status decides which prints are offered,
 * whether the record can still be edited and whether the exit banner shows. The cards are arranged
 * in one or two columns by the measured width of the content. Printing, messages and undoing a
 * hand-back go through repairActions.
 */
import { useQuery } from '@tanstack/react-query'
import { Ban, Check, FileText, MessageCircle, Pencil, Printer, Tag, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { formatDate, formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { openPage, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMenu } from '../../ui/OvMenu'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { useWidth } from '../../ui/useWidth'
import { canBeTakenBack, deviceLabel, type RepairJob, statusOf } from '../RepairJob'
import { isFinished, RepairStatus } from '../RepairStatus'
import { RepairPrint } from '../repairSlips'
import { RepairAmountsCard } from './RepairAmountsCard'
import { RepairDeviceCard } from './RepairDeviceCard'
import { RepairHistoryCard } from './RepairHistoryCard'
import { RepairPartsCard } from './RepairPartsCard'
import { RepairProgressCard } from './RepairProgressCard'
import { RepairStatusChip } from './RepairStatusChip'
import { cancelHandBack, printRepairDocument, sendRepairWhatsApp } from './repairActions'

export function RepairDetailScreen() {
  // The cast only quiets the type checker; nothing here tests that the route really held a number.
  const id = useRouteId() as number
  // The id is part of the key, so each repair has its own cache entry. The list in front of it
  // names four kinds of data and has to keep its shape for whatever matches on it.
  const job = useQuery({
    queryKey: [['repairs', 'customers', 'users', 'rights'], id],
    // A load that gives nothing isn't an error: it ends in the "Réparation introuvable" state
    // below, while the title falls back to "Réparation" and the header has no actions.
    queryFn: () => host.repairs.load(id),
  })
  return (
    <OvPageScaffold
      title={job.data ? `${job.data.repair.reference} · ${deviceLabel(job.data)}` : 'Réparation'}
      backRoute="/repairs"
      actions={job.data && <HeaderActions job={job.data} />}
    >
      <OvLoaded query={job} failure="Impossible de charger la réparation">
        {job => (job ? <RepairDetail job={job} /> : <OvEmptyState pattern="centre" title="Réparation introuvable" />)}
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * Rendered only once the job is there, so the menus needn't deal with a missing repair.
 */
function HeaderActions({ job }: { job: RepairJob }) {
  const { id } = job.repair
  const isDone = isFinished(statusOf(job))
  // Keys of RepairPrint double as the print names, and their order is the order of the menu.
  // Prints marked atExit stay out until the repair is finished; after that all of them are
  // offered, the deposit ones included.
  const prints = (Object.keys(RepairPrint) as RepairPrint[]).filter(print => isDone || !RepairPrint[print].atExit)
  return (
    <>
      {/* A narrow header has no room for it: the steps below say the same. */}
      <span className="contents max-[700px]:hidden">
        <RepairStatusChip job={job} large />
      </span>
      <OvMenu
        trigger={<OvIconButton icon={Printer} label="Imprimer" data-testid="repair-print-menu" />}
        entries={prints.map(print => ({
          label: RepairPrint[print].label,
          // Prints by id, whereas the WhatsApp entries pass the whole job.
          action: () => printRepairDocument(id, print),
        }))}
      />
      <OvMenu
        trigger={<OvIconButton icon={MessageCircle} label="WhatsApp" />}
        entries={[
          { label: 'Confirmer le dépôt au client', action: () => sendRepairWhatsApp(job, 'deposit') },
          { label: 'Prévenir : appareil prêt / irréparable', action: () => sendRepairWhatsApp(job, 'collection') },
        ]}
      />
      {!isDone && (
        <OvIconButton
          icon={Pencil}
          label="Modifier la fiche"
          action={() => openPage(`/repairs/${id}/edit`)}
          data-testid="repair-edit"
        />
      )}
    </>
  )
}

/**
 * Compared with the width of the content block, not of the window, so anything beside the page
 * that takes up room counts.
 */
const twoColumns = 980

/**
 * Builds each card once and places it in one of two layouts. In one column the device comes right
 * after the progress; in two, it moves to the right under the amounts. Crossing the limit changes
 * the parent elements, so React mounts the cards afresh and their local state is lost, for example
 * an unlock code being shown.
 */
function RepairDetail({ job }: { job: RepairJob }) {
  // Must stay on the outer block, which exists in both layouts; a ref inside either branch would
  // lose its element when the layout switches.
  const place = useRef<HTMLDivElement>(null)
  const isWide = useWidth(place) >= twoColumns
  const progress = <RepairProgressCard job={job} />
  const device = <RepairDeviceCard job={job} />
  const parts = <RepairPartsCard job={job} />
  const amounts = <RepairAmountsCard job={job} />
  const history = <RepairHistoryCard job={job} />
  return (
    <div ref={place} className="mx-auto flex max-w-295 flex-col gap-4 p-3 pb-6">
      <NewDepositBanner job={job} />
      {isFinished(statusOf(job)) && <ExitBanner job={job} />}
      {isWide ? (
        <div className="grid grid-cols-[3fr_2fr] items-start gap-4">
          <div className="flex min-w-0 flex-col gap-4">
            {progress}
            {parts}
          </div>
          <div className="flex min-w-0 flex-col gap-4">
            {amounts}
            {device}
            {history}
          </div>
        </div>
      ) : (
        <>
          {progress}
          {device}
          {parts}
          {amounts}
          {history}
        </>
      )}
    </div>
  )
}

/** Right after the device was taken in. */
function NewDepositBanner({ job }: { job: RepairJob }) {
  // The form sends the user here with ?new=1 after creating a repair; opening the same repair from
  // elsewhere, without the parameter, shows no banner.
  const isNew = useSearchParams()[0].get('new') === '1'
  // Closing hides the banner in this component only. The parameter stays in the address, so a
  // reload brings the banner back.
  const [isClosed, setClosed] = useState(false)
  const { id, reference } = job.repair
  if (!isNew || isClosed) return null
  return (
    <OvCallout
      icon={Check}
      tone="ok"
      title={`Dépôt ${reference} enregistré. Remettez le bon de dépôt au client et collez l'étiquette sur l'appareil.`}
      trailing={
        <div className="flex flex-wrap items-center justify-end gap-2">
          <OvButton
            label="Bon de dépôt"
            icon={Printer}
            variant="secondary"
            size="small"
            action={() => printRepairDocument(id, 'depositTicket')}
            data-testid="repair-print-deposit"
          />
          <OvButton
            label="Étiquette"
            icon={Tag}
            variant="secondary"
            size="small"
            action={() => printRepairDocument(id, 'deviceLabel')}
          />
          <OvButton
            label="WhatsApp"
            icon={MessageCircle}
            variant="secondary"
            size="small"
            action={() => sendRepairWhatsApp(job, 'deposit')}
          />
          <OvIconButton icon={X} label="Fermer" compact action={() => setClosed(true)} />
        </div>
      }
    />
  )
}

/**
 * Sums up how the repair ended, with the exit documents at hand. The tone is "ok" for a delivered
 * device and "info" for any other finished status, and undoing appears only when canBeTakenBack
 * agrees.
 */
function ExitBanner({ job }: { job: RepairJob }) {
  const { id, deliveredAt, updatedAt, createdAt, warrantyUntil } = job.repair
  const status = statusOf(job)
  // Takes the first date that is set: the delivery, else the last update, else the creation. A
  // repair finished without a delivery date thus still gets a day and time.
  const left = `${RepairStatus[status].label} le ${formatDateTime(deliveredAt ?? updatedAt ?? createdAt)}`
  return (
    <OvCallout
      icon={Check}
      tone={status === 'delivered' ? 'ok' : 'info'}
      title={warrantyUntil ? `${left} · garantie jusqu'au ${formatDate(warrantyUntil)}` : left}
      trailing={
        <div className="flex flex-wrap justify-end gap-2">
          <OvButton
            label="Bon de sortie"
            icon={Printer}
            variant="secondary"
            size="small"
            action={() => printRepairDocument(id, 'exitTicket')}
          />
          <OvButton
            label="Bon de sortie A4"
            icon={FileText}
            variant="secondary"
            size="small"
            action={() => printRepairDocument(id, 'exitA4')}
          />
          {canBeTakenBack(job.repair) && (
            <OvButton
              label="Annuler ce retrait"
              icon={Ban}
              variant="dangerGhost"
              size="small"
              action={() => cancelHandBack(job)}
            />
          )}
        </div>
      }
    />
  )
}
