import { useAuth } from '../../auth/page/useAuth'
import { SwitchRow } from '../../ui/SwitchRow'

interface TillPaymentSwitchProps {
  /** It is paid in cash. */
  visible: boolean
  value: boolean
  onChange: (value: boolean) => void
}

export function TillPaymentSwitch({ visible, value, onChange }: TillPaymentSwitchProps) {
  const hasSession = useAuth(({ openSession }) => openSession !== undefined)
  if (!visible || !hasSession) return null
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
