import { useState } from 'react'
import { parseAmountText } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'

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
      submit={() => close(parseAmountText(text) ?? undefined)}
      close={close}
    >
      <AmountField
        whole
        aria-label="Part rendue en Olvex"
        value={text}
        onChange={setText}
        help={`De 5 à ${formatMoney(most)}`}
        unit="F"
        autoFocus
        data-testid="monnaie-custom-amount"
      />
    </FormDialog>
  )
}
