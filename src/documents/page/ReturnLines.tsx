/*
 * Lets the user tick the lines of a sale that come back and set how much of each returns to stock.
 * The selection belongs to the parent: a row sends its new value up, and a fresh map goes out
 * through `select`. A line missing from the map is not returned, so ticking adds an entry and
 * unticking removes it. `stillReturnable` fits an earlier selection to newly read lines.
 */
import { Minus, Plus } from 'lucide-react'
import { askQuantityOrAmount } from '../../cart/page/askQuantityOrAmount'
import { formatMoney, formatQuantity, formatUnitPrice } from '../../common/format'
import { roundTo3Decimals } from '../../common/quantities'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { ReturnableSale, ReturnLineInput } from '../host/ReturnRepository'

type ReturnableLine = ReturnableSale['lines'][number]
/**
 * The sale line's id is left out because it is already the key of the map.
 */
type ReturnedLine = Omit<ReturnLineInput, 'saleItemId'>
/** By sale line. */
export type ReturnedSelection = Map<number, ReturnedLine>

/** Another window may have taken some of it back meanwhile. */
export const stillReturnable = (selection: ReturnedSelection, lines: ReturnableLine[]): ReturnedSelection =>
  new Map(
    lines.flatMap(({ item: { id }, returnableQuantity }) => {
      // Walking the lines instead of the selection drops what can no longer be returned at all. A
      // quantity is cut to what remains: 5 picked with 3 left becomes 3, while 2 picked stays 2.
      // The restock choice is kept.
      const line = selection.get(id)
      return line ? [[id, { ...line, quantity: Math.min(line.quantity, returnableQuantity) }]] : []
    }),
  )

interface ReturnLinesProps {
  lines: ReturnableLine[]
  selection: ReturnedSelection
  select: (selection: ReturnedSelection) => void
}

export function ReturnLines({ lines, selection, select }: ReturnLinesProps) {
  // Without a `line` the entry is removed.
  function change(id: number, line?: ReturnedLine) {
    // React compares state by identity, so the map is copied. Changing the old one and passing it
    // back would not draw the list again.
    const next = new Map(selection)
    if (line) next.set(id, line)
    else next.delete(id)
    select(next)
  }
  return (
    <OvSectionCard spacing={0} className="overflow-hidden">
      {lines.length === 0 && <OvEmptyState pattern="centre" title="Tous les articles ont déjà été retournés" />}
      {lines.map(line => (
        <ReturnLineRow
          key={line.item.id}
          line={line}
          returned={selection.get(line.item.id)}
          change={returned => change(line.item.id, returned)}
        />
      ))}
    </OvSectionCard>
  )
}

interface RowProps {
  line: ReturnableLine
  returned?: ReturnedLine
  change: (returned?: ReturnedLine) => void
}

function ReturnLineRow({ line, returned, change }: RowProps) {
  // Ticking a row starts from all that can still come back, with the line's own default for
  // restocking. The amount at the right is quantity times unit price, 2 at 1500 giving 3000, and
  // takes no account of insurance or debt.
  const { item, returnedQuantity, returnableQuantity } = line
  const { id, productName, variantName, unitPrice, quantity, total } = item
  const name = [productName, variantName].filter(Boolean).join(' · ')
  return (
    <fieldset
      aria-label={name}
      className={`border-card px-4 py-3 not-first:border-t ${returned ? 'bg-brand-tint' : ''}`}
    >
      <label htmlFor={`return-${id}`} className="flex items-center gap-3">
        <OvCheckbox
          id={`return-${id}`}
          aria-label={name}
          checked={Boolean(returned)}
          onChange={isPicked => change(isPicked ? { quantity: returnableQuantity, restock: line.restocks } : undefined)}
          data-testid={`return-line-${id}`}
        />
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-strong wrap-anywhere">{name}</span>
          <span className="block body-13 text-muted tabular-nums">
            {formatUnitPrice(unitPrice)} x {formatQuantity(quantity)} = {formatMoney(total)}
          </span>
          {returnedQuantity > 0 && <OvChip label={`Déjà retourné: ${formatQuantity(returnedQuantity)}`} tone="warn" />}
        </span>
        {returned && <OvMoneyText amount={returned.quantity * unitPrice} size={16} />}
      </label>
      {returned && <ReturnedQuantity line={line} returned={returned} change={change} />}
    </fieldset>
  )
}

/**
 * Drawn for a ticked line only, which is why `returned` is required here.
 */
function ReturnedQuantity({ line, returned, change }: Required<RowProps>) {
  const { item, returnableQuantity: most, isNarcotic, isDeleted } = line
  const { quantity } = returned
  // Rounding removes the noise of binary fractions: 2.3 less 1 comes out as 1.2999999999999998 and
  // is kept as 1.3. The restock choice goes along unchanged.
  const take = (quantity: number) => change({ ...returned, quantity: roundTo3Decimals(quantity) })

  async function editLineQuantity() {
    // Decimals are allowed when the quantity sold or the quantity left is not whole. An article
    // sold in whole units, with whole units left, can thus not be split here.
    const typed = await askQuantityOrAmount({
      productName: item.productName,
      unitPrice: item.unitPrice,
      allowDecimals: !Number.isInteger(item.quantity) || !Number.isInteger(most),
      initial: quantity,
      maximum: most,
    })
    // Undefined means that nothing was entered, and the quantity stays as it was.
    if (typed !== undefined) take(typed)
  }

  // The minus button stops at 1 or below, so a line is taken out by unticking it and not by
  // counting down. The plus button is capped at what is left: from 2.5 with 3 left it goes to 3,
  // not 3.5. The restock box is fixed for a narcotic, which shows it ticked, and for a deleted
  // article.
  return (
    <div className="mt-2 flex flex-wrap items-center gap-2 pl-9">
      <span className="text-secondary">Quantité:</span>
      <OvIconButton
        icon={Minus}
        label="Diminuer"
        bordered
        compact
        data-repeats
        action={quantity > 1 ? () => take(quantity - 1) : undefined}
      />
      <button
        type="button"
        onClick={editLineQuantity}
        className="min-h-8 min-w-14 rounded-control border border-control bg-surface px-3 font-semibold tabular-nums touch:min-h-11"
      >
        {formatQuantity(quantity)}
      </button>
      <OvIconButton
        icon={Plus}
        label="Augmenter"
        bordered
        compact
        data-repeats
        action={quantity < most ? () => take(Math.min(quantity + 1, most)) : undefined}
      />
      <span className="text-muted">/ {formatQuantity(most)}</span>
      <OvCheckbox
        label={restockLabel(line)}
        disabled={isNarcotic || isDeleted}
        checked={isNarcotic || returned.restock}
        onChange={restock => change({ ...returned, restock })}
        className="ml-2"
      />
    </div>
  )
}

/**
 * The order decides which reason is told when several apply: narcotic first, then withdrawn lot,
 * then deleted article. A withdrawn lot changes the text alone and does not disable the box.
 */
function restockLabel({ isNarcotic, isDeleted, withdrawnLot }: ReturnableLine): string {
  if (isNarcotic) return 'Remettre en stock (inscrit au registre des stupéfiants)'
  if (withdrawnLot) return `Remettre en stock (lot ${withdrawnLot} retiré du stock)`
  return isDeleted ? "Supprimé du catalogue : ajoutez-le au stock de l'article qui le remplace" : 'Remettre en stock'
}
