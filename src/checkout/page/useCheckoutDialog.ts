import { useRef, useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { cartTotal } from '../../cart/Cart'
import { clearCart, useCart } from '../../cart/page/useCart'
import { parseAmountText } from '../../common/fieldFormat'
import type { PaymentMethod } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useVoucherMax } from '../../vouchers/page/useVoucherMax'
import {
  type CheckoutDialogState,
  changeDue,
  changeVoucherAmount,
  creditNoteUsed,
  paymentInputs,
  remaining,
  sumTakenAlong,
  validationMessage,
  voucherMethod,
  withAmount,
} from '../CheckoutDialogState'
import type { Tender } from '../Tender'
import type { CheckoutDialogProps } from './CheckoutDialog'
import { commitSale } from './commitSale'
import { confirmChange } from './confirmChange'
import { confirmCredit } from './confirmCredit'
import { useToldFigures } from './useToldFigures'

const longestAmountText = 10

/** In milliseconds: what takes less isn't shown as work. To draw it would take as long as the sale itself. */
const unnoticed = 150

type Entered = Pick<CheckoutDialogState, 'amounts' | 'references'>
type MovedSum = { from?: PaymentMethod; before: Entered; after: Entered }

/** What the cashier enters while taking the money, and what can be done with it. Nothing of it outlives the dialog. */
export function useCheckoutDialog(props: CheckoutDialogProps) {
  const { methods, prepare, close } = props
  const cart = useCart()
  const { forget: forgetFigures, ...figures } = useToldFigures(cart)
  const [selectedMethod, showMethod] = useState(methods[0])
  const [amounts, setAmounts] = useState(() => amountsEnteredBefore(props))
  /** What stands in the amount as long as it holds more than figures, such as "12,00", or "12,5", which is no amount. */
  const [writtenAmount, setWrittenAmount] = useState<string>()
  const [references, setReferences] = useState<CheckoutDialogState['references']>(new Map())
  /** A sum that went along: whoever goes back, with nothing entered since, finds what the customer had handed over. */
  const [moved, setMoved] = useState<MovedSum>()
  const [paidInVouchers, setPaidInVouchers] = useState(props.paidInVouchers)
  const [chosenVoucher, chooseVoucher] = useState({ amount: 0, change: 0 })
  const [busy, setBusy] = useState(false)
  const isRecording = useRef(false)
  const state: CheckoutDialogState = {
    cart,
    ...figures,
    methods,
    amounts,
    references,
    paidInVouchers,
    chosenVoucherAmount: chosenVoucher.amount,
    voucherMax: useVoucherMax(),
  }
  const isAmount = writtenAmount === undefined || wholeAmountIn(writtenAmount) !== null
  const message = isAmount ? validationMessage(state) : 'Montant invalide'
  const change = changeDue(state)
  // It was chosen for another change.
  if (chosenVoucher.change !== change) chooseVoucher({ amount: 0, change })

  function setAmount(methodId: number, amount: number) {
    setWrittenAmount(undefined)
    setAmounts(amounts => withAmount(amounts, methodId, amount))
  }

  /** What was typed, or pressed on the keypad. */
  function setAmountText(methodId: number, text: string) {
    const written = withoutWords(text)
    if (written.replace(/\D/g, '').length > longestAmountText) return
    setAmount(methodId, wholeAmountIn(written) ?? 0)
    if (/[.,-]/.test(written)) setWrittenAmount(written)
  }

  const setReference = (methodId: number, text: string) => setReferences(new Map(references).set(methodId, text))

  /** True when a sum has gone along: its reference is all that may be missing. */
  function selectMethod(method: PaymentMethod): boolean {
    const isUntouched = amounts === moved?.after.amounts && references === moved.after.references
    const first = isUntouched ? moved : { from: selectedMethod, before: { amounts, references } }
    const isBack = isUntouched && method === first.from
    const after = isBack ? first.before : selectedMethod && sumTakenAlong(state, selectedMethod, method)
    showMethod(method)
    setWrittenAmount(undefined)
    if (!after) return false
    setAmounts(after.amounts)
    setReferences(after.references)
    setMoved(isBack ? undefined : { ...first, after })
    return true
  }

  async function validate({ byKey = false } = {}) {
    if (isRecording.current || message) return
    isRecording.current = true
    const lasts = setTimeout(() => setBusy(true), unnoticed)
    const isMeant = (await confirmChange(state)) && (await confirmCredit(state, byKey))
    const outcome = isMeant && (await commitSale(tenderOf(state)).catch(showFailure))
    clearTimeout(lasts)
    isRecording.current = false
    if (outcome && 'sale' in outcome) {
      // Together: the dialog isn't drawn once more for an empty cart.
      clearCart()
      return close(outcome)
    }
    setBusy(false)
    const question = outcome || undefined
    if (question?.kind === 'figures') {
      forgetFigures()
      if (!(await prepare().catch(showFailure))) return close()
    }
    if (question?.kind === 'voucherPayment') giveUpVouchers(question.amount)
    else takeUpVouchers().catch(() => undefined)
  }

  /** The customer would rather pay this part in another way. */
  function giveUpVouchers(unpaid: number) {
    const method = voucherMethod(methods)
    if (method) setAmount(method.id, (amounts.get(method.id) ?? 0) - unpaid)
  }

  /** What has been paid with them meanwhile, be it after the cashier had given up waiting, is part of the payment. */
  async function takeUpVouchers() {
    const method = voucherMethod(methods)
    if (!method) return
    const paid = await host.monnaie.paidFor(cart.key)
    setPaidInVouchers(paid)
    setAmounts(amounts => withAmount(amounts, method.id, Math.max(paid, amounts.get(method.id) ?? 0)))
  }

  return {
    state,
    message,
    busy,
    isRecording,
    selectedMethod,
    selectMethod,
    writtenAmount,
    setAmount,
    setAmountText,
    setReference,
    removePayment(methodId: number) {
      setAmount(methodId, 0)
      setReference(methodId, '')
    },
    chooseVoucherAmount: (amount: number) => chooseVoucher({ amount, change }),
    /** Lets the method pay all that is left. */
    fillRemaining: (methodId: number) => setAmount(methodId, (amounts.get(methodId) ?? 0) + remaining(state)),
    validate,
  }
}

export type CheckoutDialogControl = ReturnType<typeof useCheckoutDialog>

const withoutWords = (text: string) => text.replace(/[^\d\s.,-]/g, '')

/** Coins and notes are whole francs; null when the text is none. */
function wholeAmountIn(text: string): number | null {
  const amount = parseAmountText(text)
  return Number.isInteger(amount) ? amount : null
}

function amountsEnteredBefore({ methods, paidInVouchers, typed }: CheckoutDialogProps): Map<number, number> {
  const amounts = new Map<number, number>()
  const [first] = methods
  const typedAmount = wholeAmountIn(withoutWords(typed).slice(0, longestAmountText)) ?? 0
  if (first && typedAmount > 0) amounts.set(first.id, typedAmount)
  const voucher = voucherMethod(methods)
  if (voucher && paidInVouchers > 0) amounts.set(voucher.id, paidInVouchers)
  return amounts
}

const tenderOf = (state: CheckoutDialogState): Tender => ({
  payments: paymentInputs(state),
  shown: {
    total: cartTotal(state.cart),
    insurerShare: state.insurerShare,
    paidByCreditNote: creditNoteUsed(state),
  },
  changeVoucher: changeVoucherAmount(state),
  sessionId: useAuth.getState().openSession?.id,
})
