import clsx from 'clsx'
import { Check, CircleX, HandCoins, Inbox, type LucideIcon, PackageCheck, Wrench } from 'lucide-react'
import { formatDate } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { toneBackgroundColor, toneColorPair, toneSolidColor } from '../../ui/tokens'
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
  const current = isDone ? 3 : isToCollect(status) ? 2 : status === 'received' ? 0 : 1
  const { label } = RepairStatus[status]
  const spoken = `Suivi : ${label}${isLate ? ', en retard' : ''}${isDone ? '' : ` (étape ${current + 1} sur 4)`}`
  const color = isLate ? 'err' : RepairStatus[status].tone
  return (
    <div role="img" aria-label={spoken} className="grid grid-cols-4">
      {stepsOf(job).map(({ icon, title, subtitle }, index) => {
        const state = isDone || index < current ? 'done' : index === current ? 'current' : 'todo'
        const isNow = state === 'current'
        return (
          <div key={title} className="flex flex-col items-center text-center">
            <div className="flex w-full items-center">
              <Connector shown={index > 0} reached={isDone || index <= current} />
              <span
                className={clsx(
                  'grid size-8.5 shrink-0 place-items-center rounded-full',
                  state === 'done' && 'bg-brand text-white',
                  isNow && 'text-white',
                  state === 'todo' && 'bg-fill text-muted',
                )}
                style={
                  isNow
                    ? { background: toneSolidColor(color), boxShadow: `0 0 0 5px ${toneBackgroundColor(color)}` }
                    : undefined
                }
              >
                <Icon icon={state === 'done' ? Check : icon} size={16} />
              </span>
              <Connector shown={index < 3} reached={isDone || index < current} />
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
              style={{ color: isNow ? toneColorPair(color) : undefined }}
            >
              {isNow || (isDone && index === 3) ? statusText(job) : subtitle}
            </div>
          </div>
        )
      })}
    </div>
  )
}

function stepsOf(job: RepairJob): Step[] {
  const { createdAt, readyAt, promisedAt } = job.repair
  const isHopeless = statusOf(job) === 'unrepairable'
  const readyText = readyAt ? formatDate(readyAt) : promisedAt ? `prévu le ${formatDate(promisedAt)}` : undefined
  return [
    { icon: Inbox, title: 'Déposé', subtitle: formatDate(createdAt) },
    { icon: Wrench, title: "À l'atelier" },
    { icon: isHopeless ? CircleX : PackageCheck, title: isHopeless ? 'Irréparable' : 'Prêt', subtitle: readyText },
    { icon: HandCoins, title: 'Rendu' },
  ]
}

const Connector = ({ shown, reached }: { shown: boolean; reached: boolean }) => (
  <span className={clsx('h-0.5 flex-1', shown ? (reached ? 'bg-brand' : 'bg-control') : 'bg-transparent')} />
)
