import { payInTurn } from '../../cart/page/addToCart'
import { clearCart, useCart } from '../../cart/page/useCart'
import { useIsPaying } from '../../cart/page/useIsPaying'
import { host } from '../../link/page/host'
import { loadActivePaymentMethods } from '../../settings/page/usePaymentMethods'
import { showDialog } from '../../ui/showDialog'
import type { SaleAnswer } from '../SaleAnswer'
import { answerQuestions } from './answers'
import { CheckoutDialog } from './CheckoutDialog'
import { SaleCompletedDialog } from './SaleCompletedDialog'

/** Sells the cart: asks what is open, takes the money, and confirms. */
export async function openPayment(): Promise<void> {
  const sold = await payInTurn(takePayment)
  if (sold) await showSaleCompleted(sold)
}

async function takePayment(): Promise<SaleAnswer | undefined> {
  if (useCart.getState().items.length === 0) return undefined
  const [isAnswered, methods] = await Promise.all([answerQuestions(), loadActivePaymentMethods()])
  if (!isAnswered) return undefined
  return showDialog<SaleAnswer>(close => <CheckoutDialog methods={methods} close={close} />)
}

/** A cart that comes back, after a reload or a pause, may have been sold: its sale is confirmed, and a new one begins. */
export async function confirmIfSold(): Promise<void> {
  const { key, items } = useCart.getState()
  const sold = items.length > 0 && (await host.sales.soldAs(key))
  if (!sold || useIsPaying.getState() || useCart.getState().key !== key) return
  clearCart()
  await showSaleCompleted(sold)
}

let isConfirming = false

/** While a sale is being confirmed, the next one may begin. */
export const isConfirmingSale = () => isConfirming

async function showSaleCompleted(sold: SaleAnswer): Promise<void> {
  isConfirming = true
  await showDialog(close => <SaleCompletedDialog sold={sold} close={() => close()} />)
  isConfirming = false
}
