/*
 * Asks whether a payment was taken from the user's till, or explains what to do when they have
 * none open.
 */
import { SwitchRow } from '../../ui/SwitchRow'

interface TillPaymentSwitchProps {
  /** The user's; none while they have none open. */
  till: number | null
  value: boolean
  onChange: (value: boolean) => void
}

export function TillPaymentSwitch({ till, value, onChange }: TillPaymentSwitchProps) {
  // Here the switch is not drawn and onChange is never called, so the caller keeps whatever value
  // it had.
  if (till === null) {
    return (
      <p className="body-12.5 text-muted">
        Vous n'avez pas de caisse ouverte : si l'argent vient du tiroir d'un collègue, il doit y noter une sortie
        d'argent.
      </p>
    )
  }
  return (
    <SwitchRow
      title="Payé avec l'argent de la caisse"
      subtitle="Enregistré en sortie de caisse, pour que la caisse tombe juste à la clôture."
      checked={value}
      onChange={onChange}
      data-testid="take-from-cash-register"
    />
  )
}
