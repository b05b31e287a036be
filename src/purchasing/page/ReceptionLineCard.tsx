/*
 * Edits one line of a reception being entered: quantity, purchase price and, for articles tracked
 * by batch, lot number and expiry date. The card keeps no state; edits go to change with the
 * line's key and come back through the line prop. Beside the fields it shows what the line costs
 * and how the price compares with the selling price, worked out by the reception helpers from the
 * text as entered.
 */
import { X } from 'lucide-react'
import { memo } from 'react'
import { useProducts } from '../../catalog/page/useCatalogue'
import { startOfDay } from '../../common/days'
import { formatQuantity, formatUnitPrice } from '../../common/format'
import { lotStatusLabel } from '../../stock/lotLabel'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { toneColorPair } from '../../ui/tokens'
import { lineTotal } from '../Reception'
import { newAverage, type ReceptionLineDraft, readLine, receivedProduct } from './receptionLines'

interface ReceptionLineCardProps {
  /**
   * Holds the fields as they were typed; readLine turns them into numbers where a calculation
   * needs them.
   */
  line: ReceptionLineDraft
  /** Those above that are of the same article. */
  others?: ReceptionLineDraft[]
  /**
   * Decides whether this card shows the new average cost, which takes in the lines in others as
   * well.
   */
  showsAverage: boolean
  change: (key: number, edit: Partial<ReceptionLineDraft>) => void
  remove: (key: number) => void
}

/**
 * Shared, so other code can find the quantity field of a line by its key.
 */
export const quantityFieldId = (key: number) => `received-quantity-${key}`

/**
 * Memoised for long receptions: a card is redrawn when its props or the product it reads change,
 * not at each keystroke in another card, provided that change and remove stay the same functions.
 */
export const ReceptionLineCard = memo((props: ReceptionLineCardProps) => {
  const { line: entered, others, showsAverage, change, remove } = props
  // Takes the product as the catalogue has it now, so stock and selling price follow later
  // changes. If the catalogue doesn't return it, the one stored with the line is used.
  const [bundle = entered.bundle] = useProducts([entered.bundle.product.id])
  // A copy for display; the entered line is left untouched.
  const line = { ...entered, bundle }
  const { key, quantity, unitCost } = line
  const { allowDecimals, tracksBatches } = receivedProduct(bundle)
  const symbol = bundle.unit?.symbol
  return (
    <fieldset
      aria-label={bundle.product.name}
      data-row=""
      className="@container rounded-card border border-card p-3.5 [contain-intrinsic-height:auto_150px] [content-visibility:auto]"
    >
      <div className="flex flex-wrap items-center gap-3">
        <div className="order-first min-w-0 grow basis-[calc(100%-60px)] @min-[640px]:basis-0">
          <LineTexts line={line} others={others} showsAverage={showsAverage} />
        </div>
        <QuantityField
          label="Quantité"
          id={quantityFieldId(key)}
          unit={symbol}
          whole={!allowDecimals}
          value={quantity}
          onChange={quantity => change(key, { quantity })}
          className="w-27.5"
        />
        <AmountField
          label={symbol ? `Prix d'achat / ${symbol}` : "Prix d'achat"}
          unit={undefined}
          value={unitCost}
          onChange={unitCost => change(key, { unitCost })}
          className="min-w-30 flex-1 [&_input]:text-right @min-[640px]:w-35 @min-[640px]:flex-none"
        />
        <OvMoneyText amount={lineTotal(readLine(line))} size={16} align="right" className="ml-auto min-w-30" />
        <OvIconButton
          icon={X}
          label="Retirer"
          color="var(--error-text)"
          className="order-first @min-[640px]:order-none"
          action={() => remove(key)}
        />
      </div>
      {tracksBatches && <LotFields line={line} change={change} />}
    </fieldset>
  )
})

/** The product, and what these goods do to its cost and its margin. */
function LineTexts({
  line,
  others = [],
  showsAverage,
}: Pick<ReceptionLineCardProps, 'line' | 'others' | 'showsAverage'>) {
  const { bundle, cost } = line
  const { product, unit, stockQuantity, sellingPrice } = bundle
  // The price can be null, when there is none to compare or warn about.
  const { unitCost } = readLine(line)
  // Equal prices count too, as nothing is earned then: bought at 500 and sold at 500 warns, sold
  // at 501 doesn't. A selling price of 0 gives no warning.
  const isDearer = unitCost !== null && sellingPrice > 0 && sellingPrice <= unitCost
  // The other lines of the same article go in with this one, so the average covers all of these
  // goods and not this line alone.
  const average = showsAverage ? newAverage([...others, line], stockQuantity) : undefined
  return (
    <>
      <div className="font-semibold text-strong wrap-anywhere">{product.name}</div>
      <div className="body-12.5 whitespace-pre-wrap text-muted tabular-nums">
        Stock {formatQuantity(stockQuantity)}
        {unit && ` ${unit.symbol}`}
        {'  ·  '}achat actuel {formatUnitPrice(cost)}
      </div>
      {average !== undefined && (
        <div className="body-12.5 font-semibold" style={{ color: toneColorPair('info') }}>
          Nouveau prix d'achat moyen : {formatUnitPrice(average)}
        </div>
      )}
      {isDearer && (
        <div className="body-12.5 font-semibold" style={{ color: toneColorPair('warn') }}>
          ⚠ Prix d'achat ≥ prix de vente ({formatUnitPrice(sellingPrice)})
        </div>
      )}
    </>
  )
}

/**
 * Counted from the start of today, with negative numbers for past days.
 */
const dayFromToday = (days: number) => startOfDay(new Date(), days)

/**
 * Dates from 30 days ago to 3650 days ahead are offered, so goods that have just expired can still
 * be entered. The proposed start is 180 days ahead, and the lot's status appears as help once a
 * date is set.
 */
function LotFields({ line, change }: Pick<ReceptionLineCardProps, 'line' | 'change'>) {
  const { key, bundle, batchNumber, expiryDate } = line
  return (
    <div className="mt-3.5 flex flex-wrap gap-3">
      <OvTextField
        label="N° de lot"
        autoCapitalize="characters"
        value={batchNumber}
        onChange={batchNumber => change(key, { batchNumber })}
        className="w-42.5"
      />
      <DateField
        takesMonths
        label="Date de péremption *"
        value={expiryDate}
        onChange={expiryDate => change(key, { expiryDate })}
        first={dayFromToday(-30)}
        last={dayFromToday(3650)}
        initial={dayFromToday(180)}
        help={expiryDate && lotStatusLabel({ expiryDate }).label}
        className="w-55"
        data-testid={`expiry-${bundle.product.id}`}
      />
    </div>
  )
}
