/*
 * Asks a manager for a PIN so that one particular deed can go ahead for a user who lacks the
 * right. The typed PIN goes to the host along with permission, action and deed, and the host
 * answers with the authoriser or with nothing. The dialog then hands the authoriser to its opener
 * through close, or stays open with a reason and counts the failure.
 */
import { ShieldAlert } from 'lucide-react'
import { useState } from 'react'
import { AppPermission } from '../../common/AppPermission'
import { failureText } from '../../link/failureText'
import { host } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { useMediaQuery } from '../../ui/useMediaQuery'
import type { ApprovedDeed } from '../host/approvals'
import type { Authoriser } from '../host/PermissionOverrideService'
import { PinEntry } from './PinEntry'
import { usePinEntry } from './usePinEntry'

interface ManagerPinDialogProps {
  permission: AppPermission
  /** What is being authorised, such as "Remise sur le panier". */
  action: string
  deed: ApprovedDeed
  /**
   * Called with the authoriser after an agreement and with nothing after a cancel, so the opener
   * must treat a missing argument as a refusal.
   */
  close: (authoriser?: Authoriser) => void
}

const mostFailures = 5

export function ManagerPinDialog({ permission, action, deed, close }: ManagerPinDialogProps) {
  const [failures, setFailures] = useState(0)
  // Derived from the count, so there is no second state to keep in step. PinEntry then takes no
  // more digits.
  const isLocked = failures >= mostFailures
  // On a laptop the last row of the keypad would lie below the edge.
  const isLow = useMediaQuery('(height < 750px)')

  // What this returns is the text to show; nothing means that the PIN was accepted.
  const pin = usePinEntry(async typed => {
    try {
      const authoriser = await host.permissionOverrides.authorise(typed, permission, action, deed)
      if (authoriser) return void close(authoriser)
    } catch (error) {
      // An error thrown by the call says nothing about the PIN, so it returns before the count
      // goes up.
      return failureText(error)
    }
    // The state changes only with the next render, hence failures + 1 again below. With 4 failures
    // behind it, a wrong PIN makes 5; 5 < 5 is false, so the text about too many tries comes
    // together with the lock.
    setFailures(failures + 1)
    return failures + 1 < mostFailures
      ? "PIN incorrect, ou ce responsable n'a pas ce droit"
      : "Trop d'essais. Demandez au responsable de réessayer plus tard."
  })

  /** While a PIN is being checked the manager may already have agreed. */
  const cancel = () => !pin.busy && close()

  return (
    <OvDialog
      title="Autorisation requise"
      icon={!isLow && <OvIconBadge icon={ShieldAlert} hue="officine" tone="warn" size={52} />}
      width={350}
      onClose={cancel}
      persistent
      actions={<OvButton label="Annuler" variant="ghost" shortcut="Échap" action={cancel} />}
      data-testid="manager-pin"
    >
      <div className="flex flex-col items-center gap-3 text-center">
        <p className="w-full rounded-[12px] bg-fill px-3 py-2.5 body-14 font-semibold text-strong">{action}</p>
        <p className="body-13 text-balance">
          {`Un responsable ayant le droit «\u00a0${AppPermission[permission].label}\u00a0» doit saisir son code PIN.`}
        </p>
        <PinEntry pin={pin} isLocked={isLocked} />
      </div>
    </OvDialog>
  )
}
