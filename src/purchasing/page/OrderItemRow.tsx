import { useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { SupplierOrderItem } from '../../data/db/tables'
import { QuantityField } from '../../ui/QuantityField'

interface OrderItemRowProps {
  item: SupplierOrderItem
  onChange: (quantity: number) => void
}

/** How many to order, taken over when the cursor leaves the field; what is no quantity is forgotten. */
export function OrderItemRow({ item: { id, quantity }, onChange }: OrderItemRowProps) {
  const [typed, setTyped] = useState<string>()

  function commit() {
    const value = parseQuantityText(typed ?? '') ?? 0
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
      onKeyDown={({ key }) => key === 'Enter' && commit()}
      className="w-23 [&_input]:text-center"
      data-testid={`order-item-${id}`}
    />
  )
}
