import { SwitchRow } from '../../ui/SwitchRow'

interface TillPaymentSwitchProps {
  value: boolean
  onChange: (value: boolean) => void
}

export function TillPaymentSwitch({ value, onChange }: TillPaymentSwitchProps) {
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
