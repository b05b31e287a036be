/*
 * Prints the bill of the order in the cart, holding the cart's turn from reading it to the final
 * message. The cart is saved first, and every failure after that ends in the same kind of message.
 */
import { inTurn } from '../../cart/page/addToCart'
import { saveActiveDiningOrder } from '../../cart/page/diningOrder'
import { useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { showAppSnack } from '../../ui/showAppSnack'

/** What the guests are to pay, on the printer of the counter. */
export const printRestaurantBill = () =>
  inTurn(async () => {
    const { order, items } = useCart.getState()
    if (!order) return
    if (items.length === 0) return showAppSnack('La commande est vide', { error: true })
    const { id, label } = order
    const title = `Addition · ${label}`
    const fail = (reason: string) => showAppSnack(`${title} non imprimé : ${reason}`, { error: true })
    try {
      await saveActiveDiningOrder()
      const outcome = await host.dining.printBill(useCart.getState())
      // With a document, this page does the printing, and the bill is marked as requested after
      // that has succeeded. Otherwise the host reports how its own printing went.
      if ('document' in outcome) {
        await printPdfA4(outcome.document)
        await host.dining.requestBill(id)
      } else if (!outcome.result.success) return fail(outcome.result.message)
      showAppSnack(`${title} imprimé`)
    } catch (error) {
      fail((error as Error).message)
    }
  })
