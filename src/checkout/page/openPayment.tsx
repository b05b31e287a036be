import { useAuth } from '../../auth/page/useAuth'
import { payInTurn } from '../../cart/page/addToCart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { clearCart, loadPromotions, useCart } from '../../cart/page/useCart'
import { useIsPaying } from '../../cart/page/useIsPaying'
import type { PaymentMethod } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { pageId } from '../../link/page/pageId'
import { pageStorage } from '../../link/page/pageStorage'
import { forgetRenewalTimes } from '../../pharmacy/page/askRenewalTimes'
import { loadPaymentMethods } from '../../settings/page/usePaymentMethods'
import { keepTyping } from '../../ui/keepTyping'
import { showDialog } from '../../ui/showDialog'
import { voucherMethod } from '../CheckoutDialogState'
import type { SaleAnswer } from '../SaleAnswer'
import { answerQuestions } from './answers'
import { CheckoutDialog } from './CheckoutDialog'
import { SaleCompletedDialog } from './SaleCompletedDialog'

/**
 * Sells the cart: asks what is open, takes the money, and confirms. `prepare` comes first, and again when somebody else
 * has changed what is being paid; it may stop the payment.
 */
export async function openPayment(prepare: () => Promise<boolean>): Promise<void> {
  if (useIsPaying.getState()) return
  const typedAhead = keepTyping()
  await payInTurn(() => takePayment(typedAhead, prepare))
  typedAhead()
}

async function takePayment(typedAhead: () => string, prepare: () => Promise<boolean>): Promise<void> {
  await saveActiveDiningOrder()
  if (!(await prepare())) return
  const { key, items } = useCart.getState()
  if (items.length === 0) return
  forgetRenewalTimes()
  const [openQuestion, methods, paidInVouchers] = await Promise.all([
    answerQuestions(),
    loadPaymentMethods(),
    host.monnaie.paidFor(key),
    // One may have begun or ended since the first article.
    loadPromotions(),
  ])
  if (openQuestion) return
  // Vouchers may have been switched off since the customer paid with them.
  const isOffered = (method: PaymentMethod) =>
    method.isActive || (paidInVouchers > 0 && method === voucherMethod(methods))
  const typed = typedAhead()
  await showDialog(close => {
    // Together: the page isn't drawn once more between the payment and its confirmation.
    function end(sold?: SaleAnswer) {
      if (sold) showSaleCompleted(key, sold, () => openPayment(prepare))
      close()
    }
    return (
      <CheckoutDialog
        methods={methods.filter(isOffered)}
        paidInVouchers={paidInVouchers}
        typed={typed}
        prepare={prepare}
        close={end}
      />
    )
  })
}

/** The key of the sale that is being confirmed lies here: whatever takes the page away, it is said again. */
const place = () => `sold ${pageId()}`

/** A cart that comes back, after a reload or a pause, may have been sold: its sale is confirmed, and a new one begins. */
export async function confirmIfSold(): Promise<void> {
  const cart = useCart.getState()
  const key = pageStorage.getItem(place()) ?? (cart.items.length > 0 && cart.key)
  const sold = key && (await host.sales.soldAs(key))
  if (!sold || useIsPaying.getState() || isConfirming) return
  if (useCart.getState().key === key) clearCart()
  if (isNews(sold)) await showSaleCompleted(key, sold)
  else pageStorage.removeItem(place())
}

/** Its change was handed over long ago, or by somebody else. */
const isNews = ({ sale: { userId, createdAt } }: SaleAnswer) =>
  userId === useAuth.getState().user?.id && createdAt.toDateString() === new Date().toDateString()

let isConfirming = false

/** While a sale is being confirmed, the next one may begin. */
export const isConfirmingSale = () => isConfirming

async function showSaleCompleted(key: string, sold: SaleAnswer, payNext?: () => void): Promise<void> {
  isConfirming = true
  pageStorage.setItem(place(), key)
  const isRead = await showDialog<boolean>(close => (
    <SaleCompletedDialog sold={sold} close={() => close(true)} payNext={payNext} />
  ))
  if (isRead) pageStorage.removeItem(place())
  isConfirming = false
  setTimeout(leaveArticles)
}

/** The article that was pressed last has the focus again: one Enter too many would sell it to the next customer. */
function leaveArticles(): void {
  document.activeElement?.closest('button')?.closest('main')?.focus({ preventScroll: true })
}
