import { create } from 'zustand'
import { useCart } from '../../cart/page/useCart'
import { showFailure } from '../../link/page/showFailure'
import { loadActivePaymentMethods } from '../../settings/page/usePaymentMethods'
import { showDialog } from '../../ui/showDialog'
import type { SaleAnswer } from '../SaleAnswer'
import { answerQuestions } from './answers'
import { CheckoutDialog } from './CheckoutDialog'
import { SaleCompletedDialog } from './SaleCompletedDialog'

/** From "Payer" until the payment closes, the lines of the cart stand still. */
export const usePayment = create(() => ({ isOpen: false }))

/** Sells the cart: asks what is open, takes the money, and confirms. */
export async function openPayment(): Promise<void> {
  if (usePayment.getState().isOpen || useCart.getState().items.length === 0) return
  usePayment.setState({ isOpen: true })
  const sold = await takePayment().catch(showFailure)
  usePayment.setState({ isOpen: false })
  if (sold) await showSaleCompleted(sold)
}

async function takePayment(): Promise<SaleAnswer | undefined> {
  const [isAnswered, methods] = await Promise.all([answerQuestions(), loadActivePaymentMethods()])
  if (!isAnswered) return undefined
  return showDialog<SaleAnswer>(close => <CheckoutDialog methods={methods} close={close} />)
}

const showSaleCompleted = (sold: SaleAnswer) =>
  showDialog(close => <SaleCompletedDialog sold={sold} close={() => close()} />)
