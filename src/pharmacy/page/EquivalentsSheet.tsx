/*
 * Offers the medicines that may replace the asked one, in two groups: those with the same dosage
 * and form, and those that share the molecule alone and need the pharmacist's decision. Both
 * groups use the same rows, priced against the asked article. The sheet changes neither cart nor
 * stock: a picked choice or the word "missing" goes to close, and the caller acts on it.
 */
import { SearchX } from 'lucide-react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { stockLevel } from '../../catalog/stockLevel'
import { formatMoney, formatQuantity, formatUnitPrice } from '../../common/format'
import { GrowingList } from '../../ui/GrowingList'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvDialog } from '../../ui/OvDialog'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvOptionCard } from '../../ui/OvOptionCard'
import { isOut, type SubstituteChoice } from '../SubstituteChoice'

interface EquivalentsSheetProps {
  /**
   * Gives the name, the title and the price the others are measured against; it isn't itself a row
   * unless the choices contain it.
   */
  asked: ProductBundle
  /**
   * Each bundle must carry medicine data, because the rows read it without a check.
   */
  choices: SubstituteChoice[]
  /** With "missing" when the asked article is to be noted as such. */
  close: (answer?: SubstituteChoice | 'missing') => void
}

/** The medicines that can be sold in place of another. */
export function EquivalentsSheet({ asked, choices, close }: EquivalentsSheetProps) {
  // Filtering keeps the order, so whatever ranking the choices come in holds within each group.
  const same = choices.filter(choice => choice.sameDosageAndForm)
  const others = choices.filter(choice => !choice.sameDosageAndForm)
  // The parameter hides the full list on purpose of reuse: each call draws the group it is given,
  // and a group without entries isn't drawn, heading included.
  const rows = (choices: SubstituteChoice[]) => (
    <GrowingList items={choices}>
      {choice => (
        <SubstituteRow
          key={choice.bundle.product.id}
          choice={choice}
          askedPrice={asked.sellingPrice}
          action={() => close(choice)}
        />
      )}
    </GrowingList>
  )
  // The sheet can also be opened for an article still in stock, hence the two titles.
  return (
    <OvDialog
      title={stockLevel(asked) === 'out' ? 'En rupture' : 'Équivalents'}
      width={560}
      onClose={close}
      actions={
        <>
          <OvButton
            label="Noter le manquant"
            icon={SearchX}
            variant="secondary"
            action={() => close('missing')}
            data-testid="equivalents-missing"
          />
          <OvButton label="Fermer" variant="ghost" action={close} />
        </>
      }
    >
      <p className="-mt-2 mb-4 text-muted">
        {asked.product.name} · {formatUnitPrice(asked.sellingPrice)}
      </p>
      {choices.length === 0 && <p>Aucun autre médicament de même molécule dans vos fiches.</p>}
      {same.length > 0 && (
        <section className="mb-4 flex flex-col gap-2">
          <h3 className="overline-label">MÊME MOLÉCULE, DOSAGE ET FORME</h3>
          {rows(same)}
        </section>
      )}
      {others.length > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className="overline-label">AUTRE DOSAGE OU AUTRE FORME</h3>
          <p className="body-13 text-warn-ink">Même molécule seulement : à décider par le pharmacien.</p>
          {rows(others)}
        </section>
      )}
    </OvDialog>
  )
}

interface SubstituteRowProps {
  choice: SubstituteChoice
  askedPrice: number
  action: () => void
}

function SubstituteRow({ choice, askedPrice, action }: SubstituteRowProps) {
  const { product, pharmacy, sellingPrice } = choice.bundle
  // The assertion relies on the choices being medicines; a bundle without that data would throw
  // here and break the rendering.
  const { dosage, form, laboratory } = pharmacy.medicine!
  // Negative when the substitute is cheaper: asked at 2500 and offered at 2100 gives -400, shown
  // as a minus sign and 400 in the favourable colour. The sign is written apart, hence the
  // absolute value, and equal prices show no difference.
  const difference = sellingPrice - askedPrice
  // What is sold out stays in the list, so that it is seen to exist, but gets no action and can't
  // be picked.
  const isGone = isOut(choice)
  return (
    <OvOptionCard action={isGone ? undefined : action} data-testid={`equivalent-${product.id}`}>
      <span className="min-w-0 flex-1">
        <span className={`block font-semibold wrap-anywhere ${isGone ? 'text-muted' : 'text-strong'}`}>
          {product.name}
        </span>
        <span className="block body-12.5 text-muted">
          {[dosage, form, laboratory].filter(text => text?.trim()).join(' · ')}
        </span>
      </span>
      {isGone ? (
        <OvChip label="Rupture" tone="err" />
      ) : (
        <OvChip label={`Stock ${formatQuantity(choice.sellableQuantity)}`} tone="ok" />
      )}
      <span className="shrink-0 text-right">
        <OvMoneyText unitPrice amount={sellingPrice} size={16} align="right" />
        {difference !== 0 && (
          <span className={`body-12.5 tabular-nums ${difference < 0 ? 'font-semibold text-ok-ink' : 'text-muted'}`}>
            {difference < 0 ? '−' : '+'} {formatMoney(Math.abs(difference))}
          </span>
        )}
      </span>
    </OvOptionCard>
  )
}
