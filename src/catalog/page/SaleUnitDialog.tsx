/*
 * Shows the form that adds a smaller sale unit to a product, or changes the factor and price of an
 * existing one. The fields hold texts, and the factor and price are read from them as numbers on
 * each render. For a new unit, typing the factor also fills in a suggested price. Saving compares
 * the entered price with that suggestion, asks first when it looks mistyped, and closes the dialog
 * once the host call has succeeded.
 */
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney, formatUnitPrice } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvTextField } from '../../ui/OvTextField'
import { QuantityField } from '../../ui/QuantityField'
import { useForm } from '../../ui/useForm'
import type { SaleUnitInfo } from '../host/PackService'
import { isMistyped } from '../isMistyped'
import { suggestedUnitPrice } from '../unitPrices'
import { confirmFigures } from './confirmFigures'
import { ProductBarcodeField } from './ProductBarcodeField'
import { taxNote } from './taxNote'
import { productOnSale } from './useCatalogue'

const usualUnits = ['Plaquette', 'Comprimé', 'Gélule', 'Sachet', 'Ampoule', 'Suppositoire', 'Unité']

interface SaleUnitDialogProps {
  /** What the units come out of. */
  parentId: number
  /**
   * Price of the whole parent, from which the usual unit price is worked out.
   */
  parentPrice: number
  /** None for a new unit. */
  edited?: SaleUnitInfo
  close: () => void
}

export function SaleUnitDialog({ parentId, parentPrice, edited, close }: SaleUnitDialogProps) {
  const recording = useRecording()
  // The text that the price field opens with; saving compares against it to tell whether the price
  // was touched.
  const oldPrice = edited ? amountFieldText(edited.price) : ''
  const { form, change, field } = useForm({
    label: edited?.pack.label ?? 'Comprimé',
    factor: String(edited?.pack.factor ?? ''),
    price: oldPrice,
    barcode: '',
  })
  const { busy, error, submit } = useSubmission()
  const { label, barcode } = form
  // An empty field gives 0, which keeps the help under the price hidden.
  const factor = Number(form.factor)
  const price = readAmountField(form.price)
  const withTax = taxNote(price, productOnSale(parentId)?.taxRate?.rate ?? 0)

  function changeFactor(factor: string) {
    // An edited unit keeps its price when its factor changes. For a new one, each change of the
    // factor replaces the price, even one typed by hand, and a suggestion that isn't above 0
    // empties the field.
    if (edited) return change({ factor })
    const suggestion = suggestedUnitPrice(parentPrice, Number(factor))
    change({ factor, price: suggestion > 0 ? String(suggestion) : '' })
  }

  const save = () =>
    submit(async () => {
      const usual = suggestedUnitPrice(parentPrice, factor)
      const unusual = `${label} : ${formatUnitPrice(price)}, au lieu de ${formatUnitPrice(usual)}`
      // Declining returns before anything is sent and before close(), so the dialog stays open
      // with what was typed.
      if (!(await confirmFigures(isMistyped(price, usual) ? [unusual] : []))) return
      if (edited) {
        // An untouched price is sent as undefined. Label and barcode aren't sent for an edit: the
        // one is read-only then, the other isn't shown.
        await host.packs.updateSaleUnit(edited.pack.id, factor, form.price === oldPrice ? undefined : price)
      } else await recording.packs.createSaleUnit({ parentId, label, factor, price, barcode })
      close()
    })

  return (
    <FormDialog
      title={edited ? "Modifier l'unité" : "Vendre à l'unité"}
      width={420}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="pack-save"
    >
      {!edited && (
        <div className="flex flex-wrap gap-2">
          {usualUnits.map(unit => (
            <OvFilterChip key={unit} label={unit} selected={unit === label} action={() => change({ label: unit })} />
          ))}
        </div>
      )}
      <OvTextField
        label="Unité vendue"
        autoCapitalize="sentences"
        readOnly={Boolean(edited)}
        {...field('label')}
        data-testid="pack-label"
      />
      <QuantityField
        label="Nombre par conditionnement *"
        hint="Ex : 30 comprimés dans la boîte"
        whole
        {...field('factor')}
        onChange={changeFactor}
        autoFocus={!edited}
        data-testid="pack-factor"
      />
      <AmountField
        label="Prix de l'unité *"
        help={
          factor >= 2 &&
          price >= 1 && (
            <>
              À l'unité : {formatMoney(price * factor)} · conditionnement : {formatMoney(parentPrice)}
              {withTax && <br />}
              {withTax}
            </>
          )
        }
        {...field('price')}
        data-testid="pack-price"
      />
      {!edited && <ProductBarcodeField label="Code-barres (facultatif)" {...field('barcode')} />}
    </FormDialog>
  )
}
