/*
 * Takes back goods from one sale and records how their value is returned. The sale is read by its
 * reference, and a missing or cancelled one gets a message instead of the form. In the form, the
 * ticked lines give quantities, these give the amounts, and the amounts are split between credit
 * note, original means and cash for the confirmation. Submitting checks for a refusal, asks the
 * user, asks whether the recording may go ahead, and only then calls the host.
 */
import { useQuery } from '@tanstack/react-query'
import { Check, Receipt, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useParams } from 'react-router'
import type { SaleDetails } from '../../checkout/host/SaleRepository'
import { cashFrom, type MoneyBack, meansOf, otherMeans } from '../../checkout/moneyBack'
import { formatDateTime, formatMoney, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { showFailure } from '../../link/page/showFailure'
import { Icon } from '../../ui/Icon'
import { fromHere, go } from '../../ui/navigation'
import { OptionBody } from '../../ui/OptionBody'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvOptionCard } from '../../ui/OvOptionCard'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvTextField } from '../../ui/OvTextField'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import { useForm } from '../../ui/useForm'
import { useUnsavedChanges } from '../../ui/useUnsavedChanges'
import type { NewReturn, ReturnableSale, ReturnTerms } from '../host/ReturnRepository'
import { computeReturnAmounts, creditedRefund, type ReturnComputation, returnRefusal } from '../returnAmounts'
import { type ReturnedSelection, ReturnLines, stillReturnable } from './ReturnLines'
import { mayRecordReturn, takeReturnRecording } from './returnRecording'
import { searchReturnedSale } from './searchReturnedSale'

/** Goods of one sale come back; its ticket number stands in the address. */
export function ReturnScreen() {
  const { saleReference = '' } = useParams()
  // The first part of the key lists the kinds of data the answer depends on, and the reference
  // keeps one sale's answer apart from another's.
  const sold = useQuery({
    queryKey: [
      ['sales', 'returns', 'customers', 'coverages', 'insurerBills', 'insurers', 'session'],
      'returnable',
      saleReference,
    ],
    queryFn: () => host.returns.findReturnableSale(saleReference),
    // What is chosen goes with it, however long another page covers the form.
    gcTime: Number.POSITIVE_INFINITY,
  })
  return (
    <OvPageScaffold title="Nouveau retour" backRoute="/returns">
      <OvLoaded query={sold} failure="Impossible de charger la vente">
        {sold =>
          !sold ? (
            <NoReturn
              reference={saleReference}
              title={`Vente "${saleReference}" introuvable`}
              text="Vérifiez la référence et réessayez"
            />
          ) : sold.details.sale.status === 'cancelled' ? (
            <NoReturn
              reference={saleReference}
              title="Vente annulée"
              text={`La vente ${saleReference} a été annulée : elle a déjà été remboursée et ses articles remis en stock.`}
            />
          ) : (
            <ReturnForm {...sold} />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * Offers a way back to the list of returns, or another search with the same reference.
 */
const NoReturn = ({ reference, ...texts }: { reference: string; title: string; text: string }) => (
  <OvEmptyState
    pattern="centre"
    {...texts}
    action={
      <div className="flex gap-2.5">
        <OvButton label="Retour" variant="secondary" action={() => go('/returns')} />
        <OvButton label="Réessayer" action={() => searchReturnedSale(reference)} />
      </div>
    }
  />
)

/**
 * `drawer` gathers the fields not named here; the cash part of the refund reads `drawerOf` and
 * `drawerHolds` from it.
 */
function ReturnForm({ details, lines, coverages, ownPart, ways, ...drawer }: ReturnableSale) {
  const { sale, customer } = details
  // What the user chose, as last stored. The rest of the form must read `selection`, which is
  // fitted to the current lines.
  const [picked, select] = useState<ReturnedSelection>(new Map())
  // Worked out at each render instead of being stored, so lines read anew cap the quantities at
  // once. The next tick or change then stores the capped map, since the list edits this one.
  const selection = stillReturnable(picked, lines)
  const { form, change, field } = useForm<ReturnTerms>({
    type: 'refund',
    // What a credit note has paid becomes cash only when somebody chooses that.
    refundMethod: ways.paidByCreditNote > 0 ? 'original' : 'cash',
    reason: '',
    notes: '',
  })
  const [busy, setBusy] = useState(false)
  // Ticked goods are what counts as unsaved work; a reason typed with nothing ticked does not.
  useUnsavedChanges(selection.size > 0, busy)
  // The function is passed, not called, so React runs it when the form mounts and keeps its
  // result. A second try after a failure goes out with the same recording.
  const [recording] = useState(takeReturnRecording)

  // Reduces each entry to its quantity, as the restock choice has no part in the amounts.
  const quantities = new Map([...selection].map(([id, { quantity }]) => [id, quantity]))
  const computation = computeReturnAmounts(sale, lines, quantities, coverages, ownPart)
  const { refundAmount } = computation
  // `credited` is the share of the refund that goes on a credit note, and the rest is money to
  // hand back. The confirmation uses the `type` found here, not the one held in the form.
  const { type, credited } = creditedRefund(form, refundAmount, ways.paidByCreditNote)

  async function submit() {
    // Comes before any question, so the user is not asked to confirm a return that would be
    // refused. Reason and notes are not passed to it, so leaving them empty stops nothing here.
    const refusal = returnRefusal(coverages, quantities, lines)
    if (refusal) return showAppSnack(refusal, { error: true })
    // The parts add up to the refund. Of 10000 with 2000 credited, 8000 is left; by the original
    // means, with 5000 paid otherwise, 5000 goes back that way and 3000 in cash.
    const money = refundAmount - credited
    // Capped at what was paid by those means, so the excess falls to cash. When cash is chosen
    // this is 0 and the whole of `money` goes to `cashFrom`.
    const otherwise = form.refundMethod === 'original' ? Math.min(money, ways.paidOtherwise) : 0
    // Serves the confirmation only. The host is sent the refund, the chosen method and `ways`, not
    // this split.
    const moneyBack = [
      { method: 'Avoir', amount: credited },
      { method: otherMeans(details), amount: otherwise },
      cashFrom(drawer.drawerOf, drawer.drawerHolds, money - otherwise),
    ]
    // The filter leaves just the lines that are in the selection, which is what makes the `!`
    // below hold. The goods are told in the order of the sale.
    const goods = lines
      .filter(({ item }) => selection.has(item.id))
      .map(({ item }) => `${formatQuantity(selection.get(item.id)!.quantity)} × ${item.productName}`)
    // A negative balance is a debt, so the sign is turned: -3000 becomes a debt of 3000. A
    // customer in credit gives a negative debt, and a sale without a customer gives none.
    const told = { type, credited, goods, moneyBack, debt: -(customer?.creditBalance ?? 0) }
    // The order matters: when the user cancels, `mayRecordReturn` is not asked at all. Either
    // refusal leaves the form as it was, with nothing sent.
    if (!(await confirmReturn(computation, told)) || !(await mayRecordReturn(recording))) return
    setBusy(true)
    // Taken before the host is called, while the user is still on this page, and used for the move
    // to the list once the return is recorded.
    const leadOn = fromHere()
    try {
      // What is left after the return would be another sum.
      const wanted: NewReturn = {
        saleId: sale.id,
        lines: [...selection].map(([saleItemId, returned]) => ({ saleItemId, ...returned })),
        ...form,
        refund: refundAmount,
        ways,
      }
      await recordHeard(recording, () => recording.returns.createReturn(wanted))
      showAppSnack(`Retour créé avec succès - ${formatMoney(refundAmount)}`)
      // `busy` is not cleared on this path, so the button cannot send the same return again while
      // the page is being left.
      leadOn(() => go('/returns'))
    } catch (error) {
      showFailure(error)
      // The selection and the texts are untouched by a failure, so the user can try again from the
      // same form.
      setBusy(false)
    }
  }

  // The submit button has no action while nothing is ticked. The total shown is the same
  // `refundAmount` that is confirmed and sent.
  return (
    <div className="mx-auto flex max-w-237 flex-col gap-4 p-3 pb-6">
      <SoldCard {...details} />

      <SectionTitle text="Sélectionnez les articles à retourner" />
      <ReturnLines lines={lines} selection={selection} select={select} />

      <SectionTitle text="Type de remboursement" />
      <RefundChoice form={form} change={change} hasCustomer={customer !== null} />

      <SectionTitle text="Raison du retour" />
      <OvSectionCard className="flex flex-col gap-4">
        <OvTextField
          aria-label="Raison du retour"
          hint="Ex: Produit défectueux, erreur de commande..."
          {...field('reason')}
        />
        <OvTextField aria-label="Notes internes" hint="Notes internes (optionnel)" {...field('notes')} />
      </OvSectionCard>

      <OvSectionCard className="flex flex-wrap items-center gap-4">
        <div className="flex-1">
          <div className="text-secondary">Total à retourner</div>
          <OvMoneyText amount={refundAmount} size={28} />
        </div>
        <OvButton
          label={busy ? 'Traitement...' : 'Valider le retour'}
          icon={Check}
          size="large"
          busy={busy}
          action={selection.size > 0 ? submit : undefined}
          data-testid="return-submit"
        />
      </OvSectionCard>
    </div>
  )
}

/**
 * The customer block is left out for a sale made without one.
 */
function SoldCard({ sale, customer }: Pick<SaleDetails, 'sale' | 'customer'>) {
  return (
    <OvSectionCard className="flex flex-col gap-3">
      <div className="flex items-center gap-3">
        <OvIconBadge icon={Receipt} hue="officine" size={44} />
        <div className="min-w-0 flex-1">
          <h2 className="display-20">Vente {sale.reference}</h2>
          <p className="body-13 text-muted">{formatDateTime(sale.createdAt)}</p>
        </div>
        <OvMoneyText amount={sale.total} size={20} />
      </div>
      {customer && (
        <div className="flex items-center gap-2.5 border-t border-card pt-3">
          <Icon icon={UserRound} size={16} className="text-muted" />
          {customer.name}
        </div>
      )}
    </OvSectionCard>
  )
}

/**
 * Needs just the two fields it edits, so `change` cannot be used here to touch the reason or the
 * notes.
 */
interface RefundChoiceProps {
  form: Pick<ReturnTerms, 'type' | 'refundMethod'>
  change: (edit: Partial<RefundChoiceProps['form']>) => void
  /**
   * A credit goes to a customer's account. Without one the card has no action, and its text says
   * what to do instead.
   */
  hasCustomer: boolean
}

/**
 * The choice of means is hidden for a credit. Switching type sends the type alone and does not
 * reset the means.
 */
function RefundChoice({ form, change, hasCustomer }: RefundChoiceProps) {
  return (
    <OvSectionCard className="flex flex-col gap-3">
      <div className="grid gap-3 md:grid-cols-2">
        <OvOptionCard selected={form.type === 'refund'} action={() => change({ type: 'refund' })}>
          <OptionBody label="Remboursement" detail="Rembourser le client immédiatement" />
        </OvOptionCard>
        <OvOptionCard
          selected={form.type === 'credit'}
          action={hasCustomer ? () => change({ type: 'credit' }) : undefined}
          className="disabled:text-disabled"
        >
          <OptionBody
            label="Avoir / Crédit"
            detail={hasCustomer ? 'Créditer le compte client' : 'Choisir un client sur la vente pour faire un avoir'}
          />
        </OvOptionCard>
      </div>
      {form.type === 'refund' && (
        <div className="flex gap-2">
          <OvFilterChip
            label="Espèces"
            selected={form.refundMethod === 'cash'}
            action={() => change({ refundMethod: 'cash' })}
          />
          <OvFilterChip
            label="Même méthode"
            selected={form.refundMethod === 'original'}
            action={() => change({ refundMethod: 'original' })}
          />
        </div>
      )}
    </OvSectionCard>
  )
}

const SectionTitle = ({ text }: { text: string }) => <h2 className="px-1 display-15">{text}</h2>

interface ToldReturn {
  type: ReturnTerms['type']
  /** What goes on the customer's credit note. */
  credited: number
  /** Each with its quantity: a line is ticked with all that was sold. */
  goods: string[]
  /** How a refund goes back. */
  moneyBack: MoneyBack[]
  /** All that the customer owes. */
  debt: number
}

/**
 * Shows what the return will do and waits for the answer. It records nothing itself.
 */
async function confirmReturn(
  computation: ReturnComputation,
  { type, credited, goods, moneyBack, debt }: ToldReturn,
): Promise<boolean> {
  const { insurerShare, debtDeduction, subtotal, taxAmount, refundAmount } = computation
  const isCredit = type === 'credit'
  // What a credit settles of the customer's other debt. The part already deducted for this sale is
  // taken off first, so it is not told twice: 5000 credited against a debt of 4000, of which 1500
  // was deducted, settles 2500. When nothing remains the result is zero or below and its sentence
  // is left out.
  const paidDebt = Math.min(credited, debt - debtDeduction)
  // Parts of zero are dropped, and for a credit the whole list of means is. `part.method` is the
  // React key, so the parts shown need distinct methods.
  const isSure = await showDialog<boolean>(close => (
    <OvDialog
      title="Confirmer le retour"
      width={420}
      onClose={() => close()}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={() => close()} />
          <OvButton label="Confirmer" icon={Check} action={() => close(true)} data-testid="return-confirm" />
        </>
      }
    >
      <div className="flex flex-col gap-1.5">
        {insurerShare > 0 && <p>Part assurance annulée : {formatMoney(insurerShare)}</p>}
        {debtDeduction > 0 && (
          <>
            <p>Valeur des articles : {formatMoney(subtotal + taxAmount)}</p>
            <p>Déduit de la dette de la vente : {formatMoney(debtDeduction)}</p>
          </>
        )}
        <p className="font-semibold text-strong">
          Total à {isCredit ? 'créditer' : 'rembourser'}: {formatMoney(refundAmount)}
        </p>
        {(isCredit ? [] : moneyBack)
          .filter(({ amount }) => amount > 0)
          .map(part => (
            <p key={part.method}>
              {meansOf(part)} : {formatMoney(part.amount)}
            </p>
          ))}
        <p>Articles: {goods.join(', ')}</p>
        {isCredit && <p className="mt-2">Le montant sera ajouté au crédit du client.</p>}
        {paidDebt > 0 && <p>L’avoir règle d’abord {formatMoney(paidDebt)} de sa dette.</p>}
      </div>
    </OvDialog>
  ))
  // Closing or cancelling gives undefined, and the comparison turns that into a plain false.
  return isSure === true
}
