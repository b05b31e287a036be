/*
 * Puts the search, the categories, the catalogue and the cart on one page, and ties the keyboard
 * and the hand scanner to them. The chosen category feeds the article search, whose results fill
 * the catalogue, while the cart panel reads the sale from the shared cart. All of this is mounted
 * only with an open cash session; without one the page offers to open it.
 */
import { useEffect, useRef, useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { isAddingToCart } from '../../cart/page/addToCart'
import { openCustomerPicker } from '../../cart/page/openCustomerPicker'
import { loadPromotions, useCart } from '../../cart/page/useCart'
import { useChosenCategory } from '../../catalog/page/useCatalogue'
import { confirmIfSold, isConfirmingSale, openPayment } from '../../checkout/page/openPayment'
import { onReturn } from '../../link/page/openLink'
import { showFailure } from '../../link/page/showFailure'
import { offerToSend } from '../../restaurant/page/sendToKitchen'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { useHandScanner } from '../../ui/useHandScanner'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { useSideInset } from '../../ui/useSideInset'
import { CartPanel } from './CartPanel'
import { CatalogueArea } from './CatalogueArea'
import { CategoryChipsBar } from './CategoryChipsBar'
import { PosToolbar } from './PosToolbar'
import { useArticleSearch } from './useArticleSearch'

/** The counter: articles on the left, the sale on the right. */
export function PosScreen() {
  const hasSession = useAuth(({ openSession }) => openSession !== undefined)
  return (
    <OvPageScaffold title="Nouvelle vente" showHeader={false}>
      {hasSession ? (
        <Counter />
      ) : (
        <OvEmptyState
          pattern="diagonal"
          title="Aucune caisse ouverte"
          text="Ouvrez une caisse pour commencer à vendre."
          action={<OvButton label="Ouvrir une caisse" action={() => go('/cash-register/open')} />}
        />
      )}
    </OvPageScaffold>
  )
}

function Counter() {
  const place = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const catalogue = useRef<HTMLDivElement>(null)
  const cart = useRef<HTMLDivElement>(null)
  // Holds what was pressed, while categoryId is what the hook makes of it. The search and the
  // chips both take categoryId, so that they agree on the filter.
  const [chosenCategory, chooseCategory] = useState<number | null>(null)
  const categoryId = useChosenCategory(chosenCategory)
  const search = useArticleSearch(categoryId, field)

  useReturningCart()
  useSideInset(cart)
  useHandScanner(place, search.addScannedProduct, hearsThroughDialogs)
  // The cart is read when the key is pressed, not when the page was drawn. F4 also works while an
  // article is still being added, when the cart may still look empty. The down arrow leads from
  // the search field to the first button of the catalogue, and only from that field. The result
  // tells whether the key was handled.
  useKeysOnTop(place, ({ key }) => {
    if (key === 'F2') field.current?.select()
    else if (key === 'F3') openCustomerPicker()
    else if (key === 'F4' && (isAddingToCart() || useCart.getState().items.length > 0)) pay()
    else if (key === 'ArrowDown' && document.activeElement === field.current)
      catalogue.current?.querySelector('button')?.focus()
    else return false
    return true
  })

  return (
    <div ref={place} className="flex h-full gap-3 p-3">
      <div className="flex min-w-0 flex-1 flex-col gap-3">
        <PosToolbar field={field} search={search} />
        <CategoryChipsBar categoryId={categoryId} choose={chooseCategory} />
        <CatalogueArea articles={search.articles} place={catalogue} />
      </div>
      <div ref={cart} className="w-80 shrink-0 min-[900px]:w-88 min-[1200px]:w-98">
        <CartPanel pay={pay} />
      </div>
    </div>
  )
}

/**
 * Defined outside the component so that it stays the same function: the memoised cart panel isn't
 * drawn again for its sake at each key typed in the search.
 */
const pay = () => openPayment(offerToSend)

/**
 * A function rather than a value, so that the state can be asked for at the moment of a scan.
 */
const hearsThroughDialogs = () => isAddingToCart() || isConfirmingSale()

/** While this page was away, somebody may have paid, and promotions may have begun or ended. */
function useReturningCart(): void {
  // Runs once when the counter appears, then the sale is checked again at each return. What
  // onReturn gives back is the effect's cleanup, which ends the listening when the page goes.
  useEffect(() => {
    loadPromotions()
    confirmIfSold().catch(showFailure)
    return onReturn(() => confirmIfSold().catch(showFailure))
  }, [])
}
