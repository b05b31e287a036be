/*
 * Shows one quote line as a row of fields with its amount. It holds no state: each field sends its
 * own change with the line's key, and the amount is worked out again from the line that comes
 * back.
 */
import { X } from 'lucide-react'
import { memo } from 'react'
import { lineSubtotal } from '../../cart/Cart'
import { useTaxRates } from '../../catalog/page/useCatalogue'
import { formatQuantity } from '../../common/format'
import { AmountField } from '../../ui/AmountField'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { type QuoteEditorLine, readLine } from './quoteForm'

interface QuoteLineCardProps {
  line: QuoteEditorLine
  disabled: boolean
  /**
   * Takes the key as an argument so that one function can serve all the cards. A closure made per
   * line would be new at each render and undo the memo.
   */
  change: (key: number, edit: Partial<QuoteEditorLine>) => void
  remove: (key: number) => void
}

/**
 * Draws again when a prop changes identity or the tax rates it reads change. An edit must
 * therefore give a new line object; altering the old one in place would leave the card as it was.
 */
export const QuoteLineCard = memo(({ line, disabled, change, remove }: QuoteLineCardProps) => {
  const { key, productId, description, quantity, unitPrice, taxRate } = line
  // The line's own rate joins those on offer, so the select still has an option for it when the
  // catalogue no longer lists it. With rates 0 and 18 and a line at 9, the options are 0, 9 and
  // 18. The comparison is numeric because the default sort compares text and would put 18 before
  // 9.
  const rates = [...new Set([...useTaxRates().map(({ rate }) => rate), taxRate])].sort((a, b) => a - b)
  // Cards out of view are skipped by the browser when it lays out and paints, with 80px standing
  // in for their height until they have been drawn once.
  return (
    <fieldset
      aria-label={description || 'Ligne libre'}
      data-row=""
      className="@container rounded-card border border-card p-3.5 [contain-intrinsic-height:auto_80px] [content-visibility:auto]"
    >
      <div className="flex flex-wrap items-center gap-3">
        <OvTextField
          label={productId === null ? 'Désignation (ligne libre)' : 'Désignation'}
          disabled={disabled}
          value={description}
          onChange={description => change(key, { description })}
          // A free line begins below those there are, perhaps out of sight.
          autoFocus={!description}
          className="order-first min-w-0 grow basis-[calc(100%-60px)] @min-[760px]:basis-0"
        />
        <QuantityField
          label="Qté"
          disabled={disabled}
          value={quantity}
          onChange={quantity => change(key, { quantity })}
          className="w-22.5 [&_input]:text-right"
        />
        <AmountField
          label="PU HT"
          unit={undefined}
          disabled={disabled}
          value={unitPrice}
          onChange={unitPrice => change(key, { unitPrice })}
          className="w-32.5 [&_input]:text-right"
        />
        <OvSelect
          label="TVA"
          disabled={disabled}
          value={taxRate}
          options={rates.map(rate => ({ value: rate, label: `${formatQuantity(rate)} %` }))}
          onChange={taxRate => change(key, { taxRate })}
          className="w-25"
        />
        <OvMoneyText amount={lineSubtotal(readLine(line))} size={16} align="right" className="min-w-27.5" />
        {/* The last stop of the keyboard, wherever it is seen: what is typed next must not reach it. */}
        <OvIconButton
          icon={X}
          label="Retirer"
          color="var(--error-text)"
          className="order-first @min-[760px]:order-none"
          action={disabled ? undefined : () => remove(key)}
        />
      </div>
    </fieldset>
  )
})
