import { roundHalfAway } from '../../common/roundHalfAway'
import { ChangeVoucherSelector } from '../../vouchers/page/ChangeVoucherSelector'
import { changeDue, changeVoucherAmount, mostInVoucher } from '../CheckoutDialogState'
import type { CheckoutDialogControl } from './useCheckoutDialog'

/** Comes with the change, where a voucher can take the place of coins. */
export function ChangeInVouchers({ control: { state, chooseVoucherAmount } }: { control: CheckoutDialogControl }) {
  if (mostInVoucher(state) === 0) return null
  return (
    <ChangeVoucherSelector
      change={roundHalfAway(changeDue(state))}
      voucherMax={state.voucherMax}
      chosen={changeVoucherAmount(state)}
      onChange={chooseVoucherAmount}
    />
  )
}
