/*
 * Card listing the customer, the device and the work as label and value rows, leaving out those
 * without a value. The unlock code is kept apart from these rows: the job only says that one
 * exists, and the code itself is fetched on request and held in component state. Showing it takes
 * a permission; without it, only dots appear.
 */
import { Eye, EyeOff } from 'lucide-react'
import { useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { formatDate, formatDateTime, formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showAppSnack } from '../../ui/showAppSnack'
import { customerNameOf, customerPhoneOf, deviceLabel, type RepairJob } from '../RepairJob'
import { repairDeviceIcon } from './repairDeviceIcon'

/**
 * A null, undefined or empty value is allowed and means the row is left out, so callers list every
 * row without testing first.
 */
type Row = [label: string, value: string | null | undefined, isBold?: boolean]

/** Who left what, and what is wrong with it. */
export function RepairDeviceCard({ job }: { job: RepairJob }) {
  const { repair, technicianName } = job
  const { deviceType, estimatedPrice, promisedAt } = repair
  const device: Row[] = [
    ['Client', customerNameOf(job), true],
    ['Téléphone', customerPhoneOf(job)],
    ['Appareil', `${deviceType} · ${deviceLabel(job)}`, true],
    ['IMEI / n° de série', repair.serialNumber],
    ['Accessoires laissés', repair.accessories],
    ["État à l'arrivée", repair.condition],
  ]
  // The estimate is tested against null rather than for truth, so an estimate of 0 is formatted
  // and still gets its row. The promised date can use && because a missing one is simply dropped
  // by Rows.
  const work: Row[] = [
    ['Panne décrite', repair.problem, true],
    ['Diagnostic / travaux', repair.diagnosis],
    ['Prix estimé', estimatedPrice === null ? null : formatMoney(estimatedPrice)],
    ['Déposé le', formatDateTime(repair.createdAt)],
    ['Prévu pour le', promisedAt && formatDate(promisedAt)],
    ['Technicien', technicianName],
    ['Notes internes', repair.notes],
  ]
  return (
    <OvSectionCard>
      <OvSectionHeading icon={repairDeviceIcon(deviceType)} hue="sky" title="Client et appareil" />
      <dl className="mt-3.5 flex flex-col gap-2">
        <Rows rows={device} />
        {repair.hasUnlockCode && <UnlockCode repairId={repair.id} />}
        <div className="my-1 border-t border-card" />
        <Rows rows={work} />
      </dl>
    </OvSectionCard>
  )
}

/**
 * Labels serve as React keys, so two rows of the same list must not share one.
 */
const Rows = ({ rows }: { rows: Row[] }) =>
  rows.map(
    ([label, value, isBold]) =>
      value && (
        <div key={label} className="flex gap-3">
          <dt className="w-34 shrink-0 body-12.5 text-muted">{label}</dt>
          <dd className={`min-w-0 whitespace-pre-line wrap-anywhere ${isBold ? 'font-semibold text-strong' : ''}`}>
            {value}
          </dd>
        </div>
      ),
  )

/** Asked of the host only when it is to be seen. */
function UnlockCode({ repairId }: { repairId: number }) {
  // Checked again at display: if the right goes away while a code is shown, the dots come back and
  // the button disappears.
  const maySee = useAuth(({ permissions }) => permissions.allows('repairs.unlock_code'))
  // Undefined means hidden. Hiding sets it back to undefined instead of keeping the text, so each
  // new showing asks the host again.
  const [code, setCode] = useState<string>()

  async function show() {
    try {
      // Null is an expected answer, for a code that can't be read on this machine: it gives a
      // message and the state stays hidden. This local code shadows the state of the same name,
      // which changes only through setCode.
      const code = await host.repairs.unlockCode(repairId)
      if (code === null) showAppSnack("Ce code a été enregistré sur un autre poste : il n'est pas lisible ici.")
      else setCode(code)
    } catch (error) {
      // A failed request leaves the code hidden with the eye button still in place, so it can be
      // tried again.
      showFailure(error)
    }
  }

  return (
    <div className="flex items-center gap-3">
      <dt className="w-34 shrink-0 body-12.5 text-muted">Code</dt>
      <dd className="flex min-w-0 items-center gap-3 font-mono">
        <span className="min-w-0 wrap-anywhere">{(maySee && code) || '••••••'}</span>
        {maySee && (
          <OvIconButton
            icon={code === undefined ? Eye : EyeOff}
            label={code === undefined ? 'Afficher le code' : 'Masquer le code'}
            compact
            action={code === undefined ? show : () => setCode(undefined)}
            data-testid="repair-show-code"
          />
        )}
      </dd>
    </div>
  )
}
