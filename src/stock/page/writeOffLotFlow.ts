/*
 * Leads the user through the removal of a lot: it reads the product and its lots, works out how
 * much would leave the stock, asks the questions that this raises, and writes at the very end.
 * Each step before that can stop the flow with false, and nothing has been recorded by then. In
 * the answers undefined means "stop", while false is a real answer that lets the flow go on.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import { sum } from '../../common/amounts'
import { formatQuantity } from '../../common/format'
import { quantityTolerance } from '../../common/quantities'
import type { ProductBatch } from '../../data/db/tables'
import { host, startRecording } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showToast } from '../../ui/showToast'
import type { LotRest } from '../host/LotService'
import { quantityThere } from '../quantityThere'

type Lot = Pick<ProductBatch, 'id' | 'productId' | 'quantity' | 'batchNumber'>

/** Takes a whole lot out of the stock, once the user is sure and somebody answers for it. True when that is done. */
export async function writeOffLotFlow(lot: Lot, productName?: string): Promise<boolean> {
  const bundle = await host.catalogue.loadProductBundle(lot.productId)
  // Narcotics leave through their own register, so the flow ends here before any question.
  if (bundle?.pharmacy.medicine?.prescriptionList === 'narcotic') {
    showToast('Stupéfiant', { detail: 'Enregistrez la destruction dans le registre des stupéfiants.', tone: 'warn' })
    return false
  }
  const { lots, untracked } = await host.lots.lotsOfProduct(lot.productId)
  const inLots = sum(lots.map(({ quantity }) => quantity))
  // The stock is what the lots hold plus the untracked rest, which is negative when the lots hold
  // too much. For a lot of 10, with 30 in lots and a stock of 25, 5 are missing and 5 are
  // announced.
  const there = quantityThere(lot.quantity, inLots, inLots + untracked)
  const goods = `${formatQuantity(there)} ${productName ?? 'unité(s)'}${lot.batchNumber ? ` du lot ${lot.batchNumber}` : ''}`
  const isInStock =
    untracked < -quantityTolerance
      ? await askWhetherInStock(goods, inLots, inLots + untracked)
      : await confirmLotWriteOff(goods)
  // Must compare with undefined: false means that the stock has been reduced already, and the lot
  // is still to be emptied.
  if (isInStock === undefined) return false
  const rest = await host.lots.restOfLot(lot.id)
  // Without a rest this is false and no question is put; a dialog closed without an answer gives
  // undefined and stops the flow.
  const isRestMeant = rest.length > 0 && (await askForRestOfLot(rest))
  if (isRestMeant === undefined) return false
  const recording = startRecording()
  // Asked after the questions, so nobody has to authorise what is then cancelled. The permission
  // goes by the key of the same recording that writes the lot off.
  if (!(await requirePermission('stock.adjust', 'Retirer un lot du stock', recording.key))) return false
  await recording.lots.writeOffLot(lot.id, isInStock, isRestMeant ? rest.map(({ id }) => id) : [])
  return true
}

/** A recall means the strips of an opened box, too; a box that was dropped doesn't. */
const askForRestOfLot = (rest: LotRest[]) =>
  showChoiceDialog(
    'Retirer aussi le reste de ce lot ?',
    [
      { label: 'Non', variant: 'secondary', answer: false },
      { label: 'Oui', variant: 'danger', answer: true },
    ],
    [
      'Encore en stock sous le même numéro :',
      ...rest.map(lot => `${formatQuantity(lot.quantity)} × ${lot.productName}`),
    ].join('\n'),
  )

async function confirmLotWriteOff(goods: string): Promise<true | undefined> {
  const isSure = await showConfirmDialog({
    title: 'Retirer ce lot du stock ?',
    message: `${goods} seront sortis du stock (perte enregistrée).`,
    confirm: 'Retirer du stock',
    danger: true,
    'data-testid': 'confirm-writeoff',
  })
  // A refusal becomes undefined, since false would be read as "already deducted".
  return isSure || undefined
}

/** The lots hold more than there is: this one may have been put aside, and the stock counted without it. */
function askWhetherInStock(goods: string, inLots: number, stock: number): Promise<boolean | undefined> {
  return showChoiceDialog(
    'Ce lot est-il compris dans le stock ?',
    [
      { label: 'Annuler', variant: 'ghost' },
      { label: 'Déjà déduit', variant: 'secondary', answer: false, 'data-testid': 'empty-lot' },
      { label: 'Compris', variant: 'danger', answer: true, 'data-testid': 'confirm-writeoff' },
    ],
    `Le stock de cet article est de ${formatQuantity(stock)}, ses lots en comptent ${formatQuantity(inLots)}.

Compris : ${goods} seront sortis du stock (perte enregistrée).
Déjà déduit, par un comptage sans ce lot par exemple : seul le lot est vidé, le stock ne change pas.`,
  )
}
