/*
 * Shows the margin as an amount and a percentage, or a dash unless both cost and price are above
 * zero, which also rules out dividing by zero.
 */
import { readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'

/** What a price leaves over the cost, both as typed. */
export function MarginPreview({ cost: costText, price: priceText }: { cost: string; price: string }) {
  const cost = readAmountField(costText)
  const price = readAmountField(priceText)
  // The percentage is a share of the price, not of the cost: cost 600 and price 800 leave 200,
  // shown as 25 %.
  const margin = price - cost
  return (
    <div className="text-right">
      <div className="overline-label">MARGE</div>
      {cost <= 0 || price <= 0 ? (
        <div className="mt-1 text-muted">—</div>
      ) : (
        <div className={margin < 0 ? 'text-err-ink' : 'text-ok-ink'}>
          <div className="mt-1 font-bold whitespace-nowrap tabular-nums">{formatMoney(margin)}</div>
          <div className="body-12 tabular-nums">{roundHalfAway((margin / price) * 100)} %</div>
        </div>
      )}
    </div>
  )
}
