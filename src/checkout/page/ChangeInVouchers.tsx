import clsx from 'clsx'
import { roundHalfAway } from '../../common/roundHalfAway'
import { ChangeVoucherSelector } from '../../vouchers/page/ChangeVoucherSelector'
import { changeDue, changeVoucherAmount, mostInVoucher } from '../CheckoutDialogState'
import type { CheckoutDialogControl } from './useCheckoutDialog'

/** Where a voucher can take the place of coins. On a tablet its room is kept: the keypad must not move when it comes. */
export function ChangeInVouchers({ control: { state, chooseVoucherAmount } }: { control: CheckoutDialogControl }) {
  if (state.voucherMax === 0) return null
  return (
    <div className={clsx(mostInVoucher(state) === 0 && 'hidden touch:invisible touch:block')}>
      <ChangeVoucherSelector
        change={roundHalfAway(changeDue(state))}
        voucherMax={state.voucherMax}
        chosen={changeVoucherAmount(state)}
        onChange={chooseVoucherAmount}
      />
    </div>
  )
}
