import { useState } from 'react'
import { formatMoney } from '../../common/format'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'

interface OtherVoucherAmountDialogProps {
  most: number
  initial: number
  close: (amount?: number) => void
}

export function OtherVoucherAmountDialog({ most, initial, close }: OtherVoucherAmountDialogProps) {
  const [text, setText] = useState(initial > 0 ? String(initial) : '')
  return (
    <FormDialog
      title="Part rendue en Olvex"
      width={340}
      confirm="Valider"
      submit={() => close(text ? Number(text) : undefined)}
      close={close}
    >
      <OvTextField
        aria-label="Part rendue en Olvex"
        value={text}
        onChange={text => setText(text.replace(/\D/g, ''))}
        help={`De 5 à ${formatMoney(most)}`}
        unit="F"
        inputMode="numeric"
        maxLength={10}
        data-replaced
        autoFocus
        data-testid="monnaie-custom-amount"
      />
    </FormDialog>
  )
}
