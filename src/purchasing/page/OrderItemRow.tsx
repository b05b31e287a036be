/*
 * Edits the quantity of one item of an order. Keystrokes stay in local state, and onChange hears
 * of a new quantity on Enter or when the field is left.
 */
import { type SyntheticEvent, useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { SupplierOrderItem } from '../../data/db/tables'
import { QuantityField } from '../../ui/QuantityField'
import { showUnread } from '../../ui/showUnread'

interface OrderItemRowProps {
  item: SupplierOrderItem
  onChange: (quantity: number) => void
}

/** How many to order, taken over when the cursor leaves the field. Emptied or 0, it is forgotten; "2,5" is to be put right. */
export function OrderItemRow({ item: { id, quantity }, onChange }: OrderItemRowProps) {
  // Undefined means nothing is being typed, and the field shows the item's own quantity.
  const [typed, setTyped] = useState<string>()

  function commit({ currentTarget }: SyntheticEvent<HTMLInputElement>) {
    // Keeps the unreadable text in the field, so it can be corrected.
    if (currentTarget.matches('[data-unread]')) return
    const value = parseQuantityText(typed ?? '') ?? 0
    // Cleared on Enter too, so leaving the field afterwards finds nothing typed and doesn't report
    // the quantity again.
    setTyped(undefined)
    if (value > 0 && value !== quantity) onChange(value)
  }

  return (
    <QuantityField
      label="Quantité"
      whole
      value={typed ?? formatQuantity(quantity)}
      onChange={setTyped}
      onBlur={commit}
      onKeyDown={event => event.key === 'Enter' && !showUnread(event.currentTarget.parentElement) && commit(event)}
      className="w-23 [&_input]:text-center"
      data-testid={`order-item-${id}`}
    />
  )
}
