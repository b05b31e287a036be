/*
 * Draws one price type as a card to press, in one of two looks. Without `selected` the card leads
 * onwards: it is taller, ends in a chevron and carries a chip on the default type. With `selected`
 * it is one of a set, and the current one shows a check mark.
 */
import { ChevronRight, CircleCheck } from 'lucide-react'
import type { PriceType } from '../../data/db/tables'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvOptionCard } from '../../ui/OvOptionCard'
import { priceTypeIcon } from './priceTypeIcon'

interface PriceTypeOptionProps {
  priceType: Pick<PriceType, 'name' | 'minQuantity' | 'isDefault'>
  /**
   * Undefined draws no price at all, while 0 is drawn like any other price.
   */
  price?: number
  /** Left out where choosing one goes on at once. */
  selected?: boolean
  action: () => void
}

export function PriceTypeOption({ priceType, price, selected, action }: PriceTypeOptionProps) {
  const { name, minQuantity, isDefault } = priceType
  // The fallback applies only when `selected` is left out. A default type with `selected` false is
  // therefore not marked, and the focus goes to the type in use instead.
  const isUsual = selected ?? isDefault
  // An unselected card keeps its check icon as `invisible`, which still takes up its width, so the
  // prices of a list stay aligned.
  return (
    <OvOptionCard
      selected={selected}
      marked={isUsual}
      autoFocus={isUsual}
      action={action}
      className={selected === undefined ? 'min-h-16! touch:min-h-18!' : 'min-h-13! touch:min-h-15!'}
    >
      <OvIconBadge icon={priceTypeIcon(name)} hue="officine" size={38} solid={selected} />
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1 body-15 font-bold">
          {name}
          {isDefault && selected === undefined && <OvChip label="Par défaut" tone="brand" dot={false} />}
        </span>
        {minQuantity > 1 && <span className="block body-12.5 text-muted">À partir de {minQuantity} unités</span>}
      </span>
      {price !== undefined && <OvMoneyText unitPrice amount={price} size={18} />}
      {selected === undefined ? (
        <Icon icon={ChevronRight} className="text-muted" />
      ) : (
        <Icon icon={CircleCheck} className={selected ? 'text-brand-ink' : 'invisible'} />
      )}
    </OvOptionCard>
  )
}
