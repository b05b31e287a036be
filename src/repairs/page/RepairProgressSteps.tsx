/*
 * Draws a repair's progress as four tiles in a row, joined by lines. The status is first reduced
 * to a step number from 0 to 3, and every tile's state, subtitle and connectors follow from
 * comparing its own index with that number. stepsOf supplies the fixed texts and dates, and
 * RepairStepTile only draws what it is given.
 */
import clsx from 'clsx'
import { Check, CircleX, HandCoins, Inbox, type LucideIcon, PackageCheck, Wrench } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatDate } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { type OvTone, toneBackgroundColor, toneColorPair, toneSolidColor } from '../../ui/tokens'
import { isRepairLate, type RepairJob, statusOf, statusText } from '../RepairJob'
import { isFinished, isToCollect, RepairStatus } from '../RepairStatus'

interface Step {
  icon: LucideIcon
  title: string
  subtitle?: string
}

/** Where the device is on its way through the shop. */
export function RepairProgressSteps({ job }: { job: RepairJob }) {
  const status = statusOf(job)
  const isDone = isFinished(status)
  const isLate = isRepairLate(job)
  // A finished repair is at 3, one waiting for collection at 2, a newly received one at 0, and any
  // other status counts as workshop, 1.
  const current = isDone ? 3 : isToCollect(status) ? 2 : status === 'received' ? 0 : 1
  const { label, tone } = RepairStatus[status]
  // The whole row is announced as a single image with this text, so it has to carry the status,
  // the lateness and the position. Positions are spoken from one: current 2 reads "étape 3 sur 4".
  const spoken = `Suivi : ${label}${isLate ? ', en retard' : ''}${isDone ? '' : ` (étape ${current + 1} sur 4)`}`
  // Each joining line is made of two halves, one in either neighbour, and the two comparisons keep
  // their colours equal. With current at 2, the half before tile 2 is reached (2 <= 2) and so is
  // the half after tile 1 (1 < 2), while the half after tile 2 and the one before tile 3 are not.
  // When finished, all tiles are done, yet the last one still gets the status text as its
  // subtitle.
  return (
    <div role="img" aria-label={spoken} className="grid grid-cols-4">
      {stepsOf(job).map((step, index) => (
        <RepairStepTile
          key={step.title}
          {...step}
          subtitle={index === current ? statusText(job) : step.subtitle}
          state={isDone || index < current ? 'done' : index === current ? 'current' : 'todo'}
          tone={isLate ? 'err' : tone}
          before={<Connector shown={index > 0} reached={isDone || index <= current} />}
          after={<Connector shown={index < 3} reached={isDone || index < current} />}
        />
      ))}
    </div>
  )
}

/**
 * The list must keep four entries, in this order, because the step numbers and the last connector
 * count on it. Titles serve as React keys and so must differ from each other.
 */
function stepsOf(job: RepairJob): Step[] {
  const { createdAt, readyAt, promisedAt } = job.repair
  const isHopeless = statusOf(job) === 'unrepairable'
  // The actual ready date wins over the promised one; with neither, the subtitle stays empty.
  const readyText = readyAt ? formatDate(readyAt) : promisedAt ? `prévu le ${formatDate(promisedAt)}` : undefined
  return [
    { icon: Inbox, title: 'Déposé', subtitle: formatDate(createdAt) },
    { icon: Wrench, title: "À l'atelier" },
    { icon: isHopeless ? CircleX : PackageCheck, title: isHopeless ? 'Irréparable' : 'Prêt', subtitle: readyText },
    { icon: HandCoins, title: 'Rendu' },
  ]
}

interface RepairStepTileProps extends Step {
  state: 'done' | 'current' | 'todo'
  tone: OvTone
  /** The lines that join it to its neighbours. */
  before: ReactNode
  after: ReactNode
}

function RepairStepTile({ icon, title, subtitle, state, tone, before, after }: RepairStepTileProps) {
  const isNow = state === 'current'
  // Only the current tile uses the tone, so a late repair turns just that tile to the error
  // colours.
  const glow = { background: toneSolidColor(tone), boxShadow: `0 0 0 5px ${toneBackgroundColor(tone)}` }
  return (
    <div className="flex flex-col items-center text-center">
      <div className="flex w-full items-center">
        {before}
        <span
          className={clsx(
            'grid size-8.5 shrink-0 place-items-center rounded-full',
            state === 'done' && 'bg-brand text-white',
            isNow && 'text-white',
            state === 'todo' && 'bg-fill text-muted',
          )}
          style={isNow ? glow : undefined}
        >
          <Icon icon={state === 'done' ? Check : icon} size={16} />
        </span>
        {after}
      </div>
      <div
        className={clsx(
          'mt-2 line-clamp-2 px-1 body-13 font-semibold',
          state === 'todo' ? 'text-muted' : 'text-strong',
        )}
      >
        {title}
      </div>
      <div
        className={clsx('line-clamp-4 px-1 body-11.5', isNow ? 'font-semibold' : 'text-muted')}
        style={{ color: isNow ? toneColorPair(tone) : undefined }}
      >
        {subtitle}
      </div>
    </div>
  )
}

/**
 * An outer half that isn't shown turns transparent instead of being left out: it still takes its
 * width, which keeps the first and last circles centred over their titles.
 */
const Connector = ({ shown, reached }: { shown: boolean; reached: boolean }) => (
  <span className={clsx('h-0.5 flex-1', shown ? (reached ? 'bg-brand' : 'bg-control') : 'bg-transparent')} />
)
