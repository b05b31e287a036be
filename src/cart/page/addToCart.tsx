import { requirePermission } from '../../auth/page/authorisePermission'
import { type ProductBundle, priceFor } from '../../catalog/ProductBundle'
import { resolvePendingReviews } from '../../catalog/page/resolvePendingReviews'
import { showPackStockIssues } from '../../catalog/page/showPackStockIssues'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showExpiredLotIssues } from '../../stock/page/showExpiredLotIssues'
import { showAppSnack } from '../../ui/showAppSnack'
import { showToast } from '../../ui/showToast'
import { quantitiesByProduct } from '../Cart'
import { narcoticInRenewal } from '../narcoticInRenewal'
import { priceTypeAction } from '../priceTypeAction'
import { askQuantityOrAmount } from './askQuantityOrAmount'
import { type AddedProduct, addProduct, isPutIn, useCart } from './useCart'
import { useIsPaying } from './useIsPaying'

/** An article on its way into the cart. */
export interface Article extends AddedProduct {
  bundle: ProductBundle
  /** Sold at another price than the usual one, which takes a right. */
  isSpecialPrice?: boolean
  /** Said as it enters the cart, so that the page is drawn once. */
  sayAdded?: () => void
}

let turn: Promise<unknown> = Promise.resolve()
let isAdding = false

/** While an article is being asked about, the next ones may already be scanned. */
export const isAddingToCart = () => isAdding

/**
 * Adds an article once those before it are done with, their questions included. `choose` finds out which one when its
 * turn has come. True when it is in the cart; otherwise the user has been told why not.
 */
export function addToCart(choose: () => Promise<Article | undefined>): Promise<boolean> {
  if (useIsPaying.getState()) {
    showToast('Paiement en cours', { detail: "L'article n'a pas été ajouté.", tone: 'warn' })
    return Promise.resolve(false)
  }
  return inTurn(async () => {
    isAdding = true
    try {
      const article = await choose()
      return article !== undefined && (await addArticle(article))
    } catch (error) {
      showFailure(error)
      return false
    } finally {
      isAdding = false
    }
  })
}

/** Lets somebody pay for everything that was scanned before, and for nothing else. */
export async function payInTurn<T>(pay: () => Promise<T>): Promise<T | undefined> {
  if (useIsPaying.getState()) return undefined
  useIsPaying.setState(true, true)
  try {
    return await inTurn(pay)
  } catch (error) {
    showFailure(error)
  } finally {
    useIsPaying.setState(false, true)
  }
}

/** Does something with the cart once every article scanned before is in it; those scanned meanwhile come after. */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = turn.then(work)
  turn = done.catch(() => undefined)
  return done
}

async function addArticle({ bundle, isSpecialPrice, sayAdded, ...added }: Article): Promise<boolean> {
  const { id, name, isActive } = bundle.product
  if (!isActive) {
    showAppSnack(`${name} est désactivé : réactivez-le dans Produits pour le vendre.`, { tone: 'warn' })
    return false
  }
  if (bundle.pharmacy.medicine?.prescriptionList === 'narcotic' && useCart.getState().prescription?.parentId) {
    showAppSnack(narcoticInRenewal, { tone: 'warn' })
    return false
  }
  if (added.quantity === undefined && isPutIn(bundle, added)) {
    showAppSnack(`${name} : déjà au panier pour ce renouvellement`, { about: 'article' })
    return true
  }
  // A unit may still wait for the list of its box.
  const hasReview = bundle.pharmacy.underReview || bundle.isSaleUnit
  if (hasReview && !(await resolvePendingReviews([id]))) return false
  if (isSpecialPrice) {
    const action = priceTypeAction(added.priceTypeName ?? '', name)
    if (!(await requirePermission('pos.price_type', action, useCart.getState().key))) return false
  }
  const quantity = added.quantity ?? (await quantityOf(bundle, added))
  if (quantity === undefined || !(await isInStock(id, quantity))) return false
  const isFirst = useCart.getState().items.length === 0
  addProduct(bundle, { ...added, quantity })
  sayAdded?.()
  if (isFirst) await addDutyFeeIfNeeded()
  return true
}

/** One of what is counted; what is weighed or measured has to be asked for. */
async function quantityOf(bundle: ProductBundle, { unitPrice, priceTypeId = 1 }: AddedProduct) {
  const { product, unit } = bundle
  if (!unit?.allowDecimals) return 1
  return askQuantityOrAmount({
    productName: product.name,
    unitPrice: unitPrice ?? priceFor(bundle, priceTypeId),
    unitSymbol: unit.symbol,
    allowDecimals: true,
  })
}

/** With what the cart holds already. */
async function isInStock(productId: number, quantity: number): Promise<boolean> {
  const quantities = quantitiesByProduct(useCart.getState())
  quantities.set(productId, (quantities.get(productId) ?? 0) + quantity)
  const { expired, shortages } = await host.cart.stockIssues(productId, quantities)
  if (expired.length > 0) await showExpiredLotIssues(expired)
  else if (shortages.length > 0) await showPackStockIssues(shortages)
  return expired.length + shortages.length === 0
}

/** While the pharmacy is on duty, each sale carries a fee beside its first article. What is served at a table doesn't. */
async function addDutyFeeIfNeeded(): Promise<void> {
  const fee = await host.duty.feeArticle()
  const { items, order } = useCart.getState()
  if (fee && !order && items.length === 1 && items[0]?.productId !== fee.product.id) addProduct(fee)
}
