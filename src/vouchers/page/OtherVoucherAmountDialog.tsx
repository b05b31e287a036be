/*
 * Asks for a voucher amount between the least and the most, both included, and closes with it. An
 * amount outside the range keeps the dialog open and turns the help text into the error.
 */
import { useState } from 'react'
import { readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'

/** In francs: no coin is worth less. */
const least = 5

interface OtherVoucherAmountDialogProps {
  most: number
  initial: number
  close: (amount?: number) => void
}

export function OtherVoucherAmountDialog({ most, initial, close }: OtherVoucherAmountDialogProps) {
  // A choice of 0 starts as an empty field, so there is no zero to delete first.
  const [text, setText] = useState(initial > 0 ? String(initial) : '')
  const range = `De ${least} à ${formatMoney(most)}`
  const [isRefused, setRefused] = useState(false)

  function edit(text: string) {
    setText(text)
    setRefused(false)
  }
  function submit() {
    const amount = readAmountField(text)
    // With a most of 500, 5 and 500 pass while 4 and 501 are refused; NaN would fail both
    // comparisons and be refused too.
    if (amount >= least && amount <= most) close(amount)
    else setRefused(true)
  }

  return (
    <FormDialog title="Part rendue en Olvex" width={340} confirm="Valider" submit={submit} close={close}>
      <AmountField
        whole
        aria-label="Part rendue en Olvex"
        value={text}
        onChange={edit}
        help={range}
        error={isRefused ? range : undefined}
        unit="F"
        autoFocus
        data-testid="monnaie-custom-amount"
      />
    </FormDialog>
  )
}
