/*
 * Lists the sales put aside and lets the seller take one up again or delete it. A held sale
 * carries its cart as JSON text: each row parses it to show its amount, and resuming restores it
 * as the cart in hand. Resuming swaps two sales, so it runs through inTurn and keeps a strict
 * order: hold the current sale, restore the other, then delete the row that was taken up. The
 * host's answer to that deletion decides whether this screen really got the sale.
 */
import { useQuery } from '@tanstack/react-query'
import { PauseCircle, Trash2 } from 'lucide-react'
import { useMemo } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { type Cart, cartTotal, emptyCart, patientOf } from '../../cart/Cart'
import { readCartJson } from '../../cart/cartJson'
import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { restoreFromJson, setCart, useCart } from '../../cart/page/useCart'
import { useInsurerShare } from '../../cart/page/useInsurerShare'
import { formatMoney, relativeDateTimeLabel } from '../../common/format'
import type { HeldSale } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvDialog } from '../../ui/OvDialog'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'

/** Those of the signed-in user, newest first. One that is in hand again, its pause unanswered, isn't there twice. */
export function useHeldSales() {
  // Part of the query key, so one user's cached list isn't shown to the next.
  const userId = useAuth(({ user }) => user?.id)
  // The cart's key is looked for in the saved text itself, which spares parsing each sale. The
  // filter runs on the result, so the cached list stays whole and a change of cart needs no new
  // read.
  const inHand = useCart(({ key }) => key)
  return useQuery({
    queryKey: [['heldSales'], userId],
    queryFn: () => host.cart.listHeldSales(),
    select: sales => sales.filter(({ cartData }) => !cartData.includes(inHand)),
  })
}

export const openHeldSales = () => showDialog(close => <HeldSalesDialog close={() => close()} />)

/** What the seller has put aside to serve somebody else. */
function HeldSalesDialog({ close }: { close: () => void }) {
  const query = useHeldSales()
  const count = query.data?.length ?? 0
  return (
    <OvDialog
      title="Ventes en pause"
      icon={<OvIconBadge icon={PauseCircle} hue="amber" size={52} />}
      width={530}
      onClose={close}
      actions={<OvButton label="Fermer" variant="ghost" action={close} />}
    >
      <p className="-mt-2 mb-4 flex items-center justify-center gap-2">
        Reprendre une vente en cours
        {count > 0 && <OvCountBadge count={count} tone="warn" compact />}
      </p>
      <OvLoaded query={query} failure="Impossible de charger les ventes en pause">
        {sales =>
          sales.length > 0 ? (
            <ul className="flex flex-col gap-2">
              {sales.map(sale => (
                <HeldSaleRow
                  key={sale.id}
                  sale={sale}
                  resume={() => inTurn(() => resumeHeldSale(sale, close)).catch(showFailure)}
                />
              ))}
            </ul>
          ) : (
            <OvEmptyState
              pattern="corner"
              title="Aucune vente en pause"
              text="Mettez une vente en pause depuis le panier pour servir un autre client."
            />
          )
        }
      </OvLoaded>
    </OvDialog>
  )
}

/** With the promotions of this moment; empty when it can't be read. */
function cartOf({ cartData }: HeldSale): Cart {
  // The order of the spreads matters: the empty cart fills any gap, the saved fields replace it,
  // and the key and promotions in use now win over the saved ones.
  const { key, promotions } = useCart.getState()
  return { ...emptyCart(key), ...readCartJson(cartData), key, promotions }
}

const customerOf = ({ customerName }: HeldSale) => customerName ?? 'Client comptoir'

function HeldSaleRow({ sale, resume }: { sale: HeldSale; resume: () => void }) {
  const customer = customerOf(sale)
  // Parsed once for each sale object, so the cart keeps its identity from one render to the next.
  const cart = useMemo(() => cartOf(sale), [sale])
  // When the cart has lines, the amount is its total less this share. An unreadable cart has none,
  // and the subtotal stored with the sale stands in, so the row doesn't show zero.
  const insurerShare = useInsurerShare(cart) ?? 0
  // As the customer was told it.
  const amount = cart.items.length > 0 ? cartTotal(cart) - insurerShare : sale.subtotal
  // The name on the prescription comes before that of the patient of the cart, and is shown only
  // if it differs from the customer's.
  const patient = cart.prescription?.patientName ?? patientOf(cart).name
  return (
    <li
      data-row=""
      className="flex min-h-16 flex-wrap items-center gap-x-3 gap-y-1 rounded-[16px] border border-card px-3 py-2.5"
    >
      <OvIconBadge icon={PauseCircle} hue="amber" size={38} />
      <span className="min-w-35 flex-1">
        <span className="line-clamp-2 font-semibold text-strong">{customer}</span>
        {patient && patient !== customer && (
          <span className="line-clamp-2 body-12.5 text-muted">Patient : {patient}</span>
        )}
        <span className="block body-12.5 text-muted">{relativeDateTimeLabel(sale.createdAt)}</span>
      </span>
      <OvMoneyText amount={amount} size={17} />
      <span className="flex items-center gap-1">
        <OvIconButton
          icon={Trash2}
          label={`Supprimer la vente de ${customer}`}
          color="var(--error-text)"
          action={() => deleteHeldSale(sale, amount).catch(showFailure)}
        />
        <OvButton label="Reprendre" variant="secondary" size="small" action={resume} />
      </span>
    </li>
  )
}

/**
 * The sale in hand is paused first, and the other one is at the till again before it leaves the list: nothing that
 * happens in between can lose either.
 */
async function resumeHeldSale(sale: HeldSale, close: () => void): Promise<void> {
  // Pressed twice, while an order was being saved.
  if (sale.cartData.includes(useCart.getState().key)) return
  // Must come before the cart is read below: what is held, and put back after a refusal, is the
  // cart as it stands once this wait is over.
  await leaveOpenDiningOrder()
  const inHand = useCart.getState()
  // Null means that nothing was put aside, so there is no pause to announce and no row to take
  // back.
  const pausedId = await host.cart.holdSale(inHand)
  const refusal = await takeUp(sale, close)
  if (!refusal) {
    if (pausedId !== null) sayPaused()
    return showAppSnack('Vente restaurée')
  }
  // The other sale couldn't be kept. The cart from before returns to the till, and its held copy
  // is deleted, or the same sale would be both in hand and on hold.
  setCart(inHand)
  if (pausedId !== null) await host.cart.deleteHeldSale(pausedId)
  showAppSnack(refusal, { error: true })
}

/** Gives the reason when the sale can't be taken up. */
async function takeUp({ id, cartData }: HeldSale, close: () => void): Promise<string | undefined> {
  // On success this has already replaced the cart in hand. When the text can't be read, the dialog
  // stays open and the held sale isn't deleted.
  if (!restoreFromJson(cartData)) return 'Cette vente est illisible : elle reste en pause.'
  close()
  // False means that the row was no longer there to delete. The cart has been restored by then, so
  // the caller has to undo it with the reason given here.
  const isMine = await host.cart.deleteHeldSale(id)
  return isMine ? undefined : 'Cette vente a déjà été reprise sur un autre écran.'
}

export const sayPaused = () => showToast('Vente mise en pause', { detail: 'Reprenez-la depuis « En pause ».' })

/**
 * The amount serves only for the question, so that it names the figure shown in the row.
 */
async function deleteHeldSale(sale: HeldSale, amount: number): Promise<void> {
  const isSure = await confirmRemoval({
    title: 'Supprimer cette vente ?',
    icon: <OvIconBadge icon={Trash2} hue="officine" tone="err" size={52} />,
    message: `${customerOf(sale)} · ${formatMoney(amount)}\n\nCette action est irréversible.`,
  })
  if (!isSure) return
  await host.cart.deleteHeldSale(sale.id)
  showAppSnack('Vente supprimée')
}
