/*
 * Puts the reasons against a credit before the cashier and waits for a decision. The dialog's
 * result is reduced to a plain boolean, so a caller can go ahead on true and stop on anything
 * else. It only asks: nothing is recorded here.
 */
import { TriangleAlert } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showDialog } from '../../ui/showDialog'
import { toneSolidColor } from '../../ui/tokens'

/** Shows what stands against a credit; true when the cashier wants it all the same. */
export async function confirmRiskyCredit(reasons: string[]): Promise<boolean> {
  // Each reason also serves as the React key of its list item, so the texts passed in should
  // differ from one another.
  const isAllowed = await showDialog<boolean>(close => (
    <OvDialog
      title="Crédit à risque"
      icon={<OvIconBadge icon={TriangleAlert} hue="amber" tone="warn" size={44} solid />}
      width={440}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} data-testid="risky-credit-cancel" />
          <OvButton
            label="Autoriser quand même"
            style={{ background: toneSolidColor('warn') }}
            action={() => close(true)}
            data-testid="risky-credit-allow"
          />
        </>
      }
    >
      <ul className="flex flex-col gap-2">
        {reasons.map(reason => (
          <li key={reason} className="flex gap-2">
            <Icon icon={TriangleAlert} className="mt-0.5 text-warn-ink" />
            {reason}
          </li>
        ))}
      </ul>
      <p className="mt-4">Demandez un paiement complet, ou faites autoriser ce crédit par un responsable.</p>
    </OvDialog>
  ))
  // Cancelling or closing ends the dialog without true, possibly with undefined. The strict
  // comparison lets only the button that calls close(true) allow the credit.
  return isAllowed === true
}
