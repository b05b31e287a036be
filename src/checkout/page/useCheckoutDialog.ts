import { useRef, useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { cartTotal } from '../../cart/Cart'
import { clearCart, useCart } from '../../cart/page/useCart'
import { useInsurerShare } from '../../cart/page/useInsurerShare'
import { showFailure } from '../../link/page/showFailure'
import { useVoucherMax } from '../../vouchers/page/useVoucherMax'
import {
  type CheckoutDialogState,
  changeVoucherAmount,
  paymentInputs,
  remaining,
  validationMessage,
  voucherMethod,
} from '../CheckoutDialogState'
import type { Tender } from '../Tender'
import type { CheckoutDialogProps } from './CheckoutDialog'
import { commitSale } from './commitSale'

const longestAmountText = 10

/** In milliseconds: what takes less isn't shown as work. To draw it would take as long as the sale itself. */
const unnoticed = 150

/** What the cashier enters while taking the money, and what can be done with it. Nothing of it outlives the dialog. */
export function useCheckoutDialog(props: CheckoutDialogProps) {
  const { methods, close } = props
  const cart = useCart()
  const [selectedMethod, selectMethod] = useState(methods[0])
  const [amounts, setAmounts] = useState(() => amountsEnteredBefore(props))
  const [references, setReferences] = useState(new Map<number, string>())
  const [chosenVoucherAmount, chooseVoucherAmount] = useState(0)
  const [busy, setBusy] = useState(false)
  const isRecording = useRef(false)
  const state: CheckoutDialogState = {
    cart,
    insurerShare: useInsurerShare(),
    methods,
    amounts,
    references,
    paidInVouchers: props.paidInVouchers,
    chosenVoucherAmount,
    voucherMax: useVoucherMax(),
  }
  const message = validationMessage(state)

  function setAmount(methodId: number, amount: number) {
    setAmounts(amounts => {
      const changed = new Map(amounts)
      amount > 0 ? changed.set(methodId, amount) : changed.delete(methodId)
      return changed
    })
  }

  /** What was typed, or pressed on the keypad. */
  function setAmountText(methodId: number, text: string) {
    const digits = text.replace(/\D/g, '')
    if (digits.length <= longestAmountText) setAmount(methodId, Number(digits))
  }

  async function validate() {
    if (isRecording.current || message) return
    isRecording.current = true
    const lasts = setTimeout(() => setBusy(true), unnoticed)
    const sold = await commitSale(tenderOf(state)).catch(showFailure)
    clearTimeout(lasts)
    isRecording.current = false
    if (!sold) return setBusy(false)
    // Together: the dialog isn't drawn once more for an empty cart.
    clearCart()
    close(sold)
  }

  return {
    state,
    message,
    busy,
    isRecording,
    selectedMethod,
    selectMethod,
    setAmount,
    setAmountText,
    setReference: (methodId: number, text: string) => setReferences(new Map(references).set(methodId, text)),
    chooseVoucherAmount,
    /** Lets the method pay all that is left. */
    fillRemaining: (methodId: number) => setAmount(methodId, (amounts.get(methodId) ?? 0) + remaining(state)),
    validate,
  }
}

export type CheckoutDialogControl = ReturnType<typeof useCheckoutDialog>

function amountsEnteredBefore({ methods, paidInVouchers, typed }: CheckoutDialogProps): Map<number, number> {
  const amounts = new Map<number, number>()
  const [first] = methods
  const typedAmount = Number(typed.replace(/\D/g, '').slice(0, longestAmountText))
  if (first && typedAmount > 0) amounts.set(first.id, typedAmount)
  const voucher = voucherMethod(methods)
  if (voucher && paidInVouchers > 0) amounts.set(voucher.id, paidInVouchers)
  return amounts
}

function tenderOf(state: CheckoutDialogState): Tender {
  return {
    payments: paymentInputs(state),
    shown: { total: cartTotal(state.cart), insurerShare: state.insurerShare },
    changeVoucher: changeVoucherAmount(state),
    sessionId: useAuth.getState().openSession?.id,
  }
}
