/*
 * Shows the units a box can be sold in and asks for one of them and a quantity. The dialog keeps
 * only the chosen position and the typed text; price, availability and validity are worked out
 * from these at each render. The answer leaves through close, and pickSaleUnitToAdd then loads the
 * chosen unit's product and adds it to the cart.
 */
import { Minus, Plus } from 'lucide-react'
import { useState } from 'react'
import type { SaleUnitInfo } from '../../catalog/host/PackService'
import { formatMoney, formatQuantity } from '../../common/format'
import { useIsTouch } from '../../settings/page/appearance'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvOptionCard } from '../../ui/OvOptionCard'
import { QuantityField } from '../../ui/QuantityField'

export interface UnitChoice {
  /**
   * The product of the chosen unit, which the caller loads by this id, and not necessarily the one
   * the dialog was opened for.
   */
  productId: number
  quantity: number
}

interface SaleUnitPickerDialogProps {
  productName: string
  /**
   * Must hold at least one unit, as one is read right away; pickSaleUnitToAdd returns before
   * opening the dialog when there are none. The last is preselected.
   */
  units: SaleUnitInfo[]
  close: (choice?: UnitChoice) => void
}

/** Asks which unit of a box is sold, and how many; the smallest is what most ask for. */
export function SaleUnitPickerDialog({ productName, units, close }: SaleUnitPickerDialogProps) {
  const [index, setIndex] = useState(units.length - 1)
  // Kept as text so that the field can be cleared while typing. A cleared field counts as 0, which
  // can't be submitted.
  const [text, setText] = useState('1')
  const { product, price, available } = units[index]!
  // On a touch screen the quantity isn't focused at the start, since focus would bring up the
  // on-screen keyboard.
  const isTouch = useIsTouch()
  const quantity = Number(text)
  // With 12 available, 1 to 12 can be submitted and 13 can't. Choosing another unit keeps the
  // quantity, so a valid one may become too large.
  const isValid = quantity >= 1 && quantity <= available
  // Stops at 1 but has no upper stop: a step from 12 to 13 of 12 goes through, then shows what is
  // left and blocks the submission.
  const step = (by: number) => setText(String(Math.max(1, quantity + by)))
  return (
    <FormDialog
      title="Vendre à l'unité"
      width={390}
      confirm={`Ajouter · ${formatMoney(price * quantity)}`}
      confirmIcon={Plus}
      submit={isValid ? () => close({ productId: product.id, quantity }) : undefined}
      close={close}
      data-testid="split-add"
    >
      <p className="-mt-3 body-13 text-muted">{productName}</p>
      <div className="flex flex-col gap-2">
        {units.map((unit, place) => (
          <UnitOption
            key={unit.pack.id}
            unit={unit}
            selected={place === index}
            action={() => setIndex(place)}
            testId={`split-option-${place}`}
          />
        ))}
      </div>
      <div className="flex items-center gap-2">
        <OvIconButton icon={Minus} label="Moins" bordered data-repeats action={() => step(-1)} />
        <QuantityField
          label="Quantité"
          whole
          value={text}
          onChange={setText}
          autoFocus={!isTouch}
          className="flex-1"
          style={{ textAlign: 'center' }}
          data-testid="split-quantity"
        />
        <OvIconButton icon={Plus} label="Plus" bordered data-repeats action={() => step(1)} />
      </div>
      {quantity > available && <p className="text-error-text">Il en reste {formatQuantity(available)}.</p>}
    </FormDialog>
  )
}

interface UnitOptionProps {
  unit: SaleUnitInfo
  selected: boolean
  action: () => void
  testId: string
}

function UnitOption({ unit: { pack, price, sellable, available }, selected, action, testId }: UnitOptionProps) {
  // With 4 loose units and 24 available it reads "4 déjà ouvert(s), 24 en tout"; with none loose,
  // the whole quantity requires opening boxes.
  const stock =
    sellable > 0
      ? `${formatQuantity(sellable)} déjà ouvert(s), ${formatQuantity(available)} en tout`
      : `${formatQuantity(available)} en ouvrant les boîtes`
  return (
    <OvOptionCard selected={selected} action={action} data-testid={testId}>
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-strong">{pack.label}</span>
        <span className="block body-12.5 text-muted">{stock}</span>
      </span>
      <OvMoneyText unitPrice amount={price} size={16} />
    </OvOptionCard>
  )
}
