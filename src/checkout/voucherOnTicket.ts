/*
 * Picks a voucher's link, amount and expiry for a receipt; without a voucher all three are present
 * but undefined.
 */
import type { ReceiptData } from '../printing/ReceiptData'
import type { IssuedVoucher } from '../vouchers/IssuedVoucher'

type VoucherPart = Pick<ReceiptData, 'voucherLink' | 'voucherAmount' | 'voucherExpiry'>

export const voucherOnTicket = (voucher?: IssuedVoucher): VoucherPart => ({
  voucherLink: voucher?.link,
  voucherAmount: voucher?.amount,
  voucherExpiry: voucher?.expiresAt,
})
