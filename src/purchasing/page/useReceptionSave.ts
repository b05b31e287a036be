/*
 * Carries a reception from the press of the save button to the page of the recorded one. save
 * refuses faulty input, then record puts its questions one after another and hands over either to
 * a correction or to takeIn. Throughout, undefined means that the user turned back: nothing is
 * recorded and the form can be used again. Errors end up in save, which shows them.
 */
import { useState } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host, type Recording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { isRefused } from '../../link/Refused'
import { mayTakeFromTill } from '../../till/page/mayTakeFromTill'
import { fromHere, go, goBack } from '../../ui/navigation'
import { showAppSnack } from '../../ui/showAppSnack'
import {
  amountPaidNow,
  firstProblem,
  type KnownOrder,
  type KnownReception,
  lineProblem,
  type Reception,
} from '../Reception'
import { mayCome } from '../SupplierOrderWithItems'
import { askAwaitingOrder } from './askAwaitingOrder'
import { askCountedStock } from './askCountedStock'
import { askEarlierOrders, type EnteredGoods } from './askEarlierOrders'
import { changedOrder, confirmChangedOrder } from './confirmChangedOrder'
import { confirmExpired } from './confirmExpired'
import { confirmWithoutSupplier } from './confirmWithoutSupplier'
import { correctedPayment, type EnteredPayment } from './correctedPayment'
import { quantityFieldId } from './ReceptionLineCard'
import type { ReceivedOrder } from './receivedOrder'
import { type ReceptionLineDraft, readLine, receivedProduct } from './receptionLines'
import { useEarlierCounts } from './useEarlierCounts'
import { useKnownDeliveries } from './useKnownDeliveries'
import { useSupplierOrders } from './useSupplierOrders'
import type { KnownPayment } from './useSupplierPaymentMethods'
import { useUnusualFigures } from './useUnusualFigures'

/** A delivery that was entered wrongly. */
export interface CorrectedReception extends KnownReception, EnteredPayment, EnteredGoods {
  reference: string
  paid: KnownPayment
}

interface SaveOptions {
  order?: ReceivedOrder
  setOrder: (order: ReceivedOrder) => void
  corrected?: CorrectedReception
  recording: Recording
  hasSuppliers: boolean
}

/** Takes the goods in, or corrects what was entered of them, once all that is in doubt has been asked. */
export function useReceptionSave(reception: Reception, lines: ReceptionLineDraft[], options: SaveOptions) {
  const { order, setOrder, corrected, recording, hasSuppliers } = options
  const [busy, setBusy] = useState(false)

  async function save() {
    // A second press while questions are open or the host is at work would start a second
    // recording.
    if (busy) return
    const bundles = new Map(lines.map(({ bundle }) => [bundle.product.id, bundle]))
    const problem = firstProblem(reception, id => receivedProduct(bundles.get(id) as ProductBundle))
    if (problem) {
      // firstProblem gives a text without its line, so the lines are searched again for one to
      // scroll to. There may be none, when the fault lies elsewhere in the reception.
      const faulty = lines.find(line => lineProblem(readLine(line), receivedProduct(line.bundle)))
      if (faulty) document.getElementById(quantityFieldId(faulty.key))?.scrollIntoView({ block: 'center' })
      return showAppSnack(problem, { error: true })
    }
    setBusy(true)
    // Taken before the first wait, while the user is still on this page.
    const leadOn = fromHere()
    try {
      const id = await record()
      if (id === undefined) return setBusy(false)
      if (corrected) showAppSnack(`Réception ${corrected.reference} corrigée`)
      else showAppSnack(`Réception enregistrée : ${lines.length} article(s) entré(s) en stock`)
      // busy stays true after success, so the same goods can't be saved again while the page
      // changes.
      leadOn(() => (corrected ? goBack(`/purchases/${id}`) : go(`/purchases/${id}`)))
    } catch (error) {
      showFailure(error)
      setBusy(false)
    }
  }

  const confirmFigures = useUnusualFigures(lines)
  const confirmNewDelivery = useKnownDeliveries(reception, recording, corrected?.id)
  const { data: orders = [] } = useSupplierOrders()
  /** The reception's id; none when the user thought better of it. */
  async function record(): Promise<number | undefined> {
    const paid = amountPaidNow(reception)
    const { cashRegisterId } = reception
    // A correction that leaves the till as it was skips the question about taking money from it.
    // For a new reception the left side is undefined, so the till is asked about unless its own
    // value is undefined too.
    const isPaidAlready = corrected?.paid.cashRegisterId === cashRegisterId
    const ofNewGoods = [() => confirmExpired(lines), () => confirmWithoutSupplier(reception, hasSuppliers)]
    // Kept as functions, so that each question is put only after the one before it has been
    // settled.
    const doubts = [
      ...(corrected ? [] : ofNewGoods),
      confirmFigures,
      confirmNewDelivery,
      () => isPaidAlready || mayTakeFromTill(cashRegisterId, paid),
    ]
    for (const isSettled of doubts) if (!(await isSettled())) return undefined
    // The usual method may come between two presses of one who pays nothing: that is no change.
    const received = paid > 0 ? reception : { ...reception, paymentMethodId: null, cashRegisterId: null }
    const ordered = await askAwaitingOrder(received, order, { cameAt: corrected?.cameAt })
    // Undefined means the user turned back; another empty answer means that the goods belong to no
    // order, and saving goes on.
    if (ordered === undefined) return undefined
    const earlier = ordered ? await askEarlierOrders(received, ordered.id, orders, corrected) : []
    // An empty list is truthy and passes: it says that no earlier orders are concerned.
    if (!earlier) return undefined
    const correction = corrected && (await askCorrection(received, corrected))
    if (corrected && !correction) return undefined
    // Whoever saves again, since the answer was lost, isn't asked again.
    if (ordered) setOrder(ordered)
    // The number of receptions goes along with the order, so that the host can be told which state
    // of it was seen.
    const known = ordered ? { id: ordered.id, receptions: ordered.receptions } : undefined
    return correction
      ? recording.receptionCorrections.correct(...correction, known, earlier)
      : takeIn(received, earlier, known)
  }

  // Gives the first three arguments of correct, in their order, or undefined as soon as one
  // question is left unanswered.
  async function askCorrection(received: Reception, corrected: CorrectedReception) {
    const { id, corrections } = corrected
    const payment = await correctedPayment(received, corrected)
    if (!payment) return undefined
    const changesCounted = await askCountedStock(await host.receptionCorrections.countedSince(id, received.lines))
    // Compared with undefined, since false is an answer too.
    if (changesCounted === undefined) return undefined
    return [{ id, corrections }, { ...received, ...payment }, changesCounted] as const
  }

  const askWhetherCounted = useEarlierCounts(lines)
  // Records new goods. When the host refuses and the order has changed, the user is shown the
  // change and may record against its present state.
  async function takeIn(received: Reception, earlier: number[], known?: KnownOrder) {
    const wereCounted = await askWhetherCounted()
    if (wereCounted === undefined) return undefined
    try {
      return await recording.purchases.receive(received, known, earlier, wereCounted)
    } catch (error) {
      // Without an order, or after an error that isn't a refusal, there is no change to look for
      // and the error goes on to save.
      const changed = isRefused(error) && known && (await changedOrder(known))
      if (!changed) throw error
      if (!(await confirmChangedOrder(changed, known))) return undefined
      const { order, receptions } = changed
      // An order that can still receive goods is named with its new count: seen with 1 reception
      // and now at 2, it is sent with 2. Otherwise the goods are recorded without an order.
      const now = mayCome(order) ? { id: order.id, receptions: receptions.length } : undefined
      // A failure of this second try isn't caught here, so there is no third.
      return recording.purchases.receive(received, now, earlier, wereCounted)
    }
  }
  return { busy, save }
}
