import { useRef, useState } from 'react'
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormError } from '../../ui/FormError'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvTextField } from '../../ui/OvTextField'
import { useFormKeys } from '../../ui/useFormKeys'
import type { SaleUnitInfo } from '../host/PackService'

const usualUnits = ['Plaquette', 'Comprimé', 'Gélule', 'Sachet', 'Ampoule', 'Suppositoire', 'Unité']

interface SaleUnitDialogProps {
  /** What the units come out of. */
  parentId: number
  parentPrice: number
  /** None for a new unit. */
  edited?: SaleUnitInfo
  close: () => void
}

export function SaleUnitDialog({ parentId, parentPrice, edited, close }: SaleUnitDialogProps) {
  const recording = useRecording()
  const oldPrice = edited ? amountFieldText(edited.price) : ''
  const [label, setLabel] = useState(edited?.pack.label ?? 'Comprimé')
  const [factorText, setFactorText] = useState(String(edited?.pack.factor ?? ''))
  const [priceText, setPriceText] = useState(oldPrice)
  const [barcode, setBarcode] = useState('')
  const { busy, error, submit } = useSubmission()
  const factor = Number(factorText)
  const price = readAmountField(priceText)

  function changeFactor(text: string) {
    const digits = text.replace(/\D/g, '')
    setFactorText(digits)
    if (edited) return
    const suggestion = suggestedUnitPrice(parentPrice, Number(digits))
    setPriceText(suggestion > 0 ? String(suggestion) : '')
  }

  const save = () =>
    submit(async () => {
      if (edited) {
        await host.packs.updateSaleUnit(edited.pack.id, factor, priceText === oldPrice ? undefined : price)
      } else await recording.packs.createSaleUnit({ parentId, label, factor, price, barcode })
      close()
    })

  const place = useRef<HTMLFormElement>(null)
  useFormKeys(place, { onBarcode: setBarcode, submit: save })

  return (
    <OvDialog
      title={edited ? "Modifier l'unité" : "Vendre à l'unité"}
      width={420}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Enregistrer" busy={busy} action={save} data-testid="pack-save" />
        </>
      }
    >
      {!edited && (
        <div className="mb-4 flex flex-wrap gap-2">
          {usualUnits.map(unit => (
            <OvFilterChip key={unit} label={unit} selected={unit === label} action={() => setLabel(unit)} />
          ))}
        </div>
      )}
      <form ref={place} noValidate className="flex flex-col gap-4">
        <OvTextField
          label="Unité vendue"
          autoCapitalize="sentences"
          readOnly={Boolean(edited)}
          value={label}
          onChange={setLabel}
          data-testid="pack-label"
        />
        <OvTextField
          label="Nombre par conditionnement *"
          hint="Ex : 30 comprimés dans la boîte"
          inputMode="numeric"
          value={factorText}
          onChange={changeFactor}
          autoFocus={!edited}
          data-testid="pack-factor"
        />
        <AmountField
          label="Prix de l'unité *"
          unit="FCFA"
          value={priceText}
          onChange={setPriceText}
          help={
            factor >= 2 &&
            price >= 1 &&
            `À l'unité : ${formatMoney(price * factor)} · conditionnement : ${formatMoney(parentPrice)}`
          }
          data-testid="pack-price"
        />
        {!edited && <OvTextField label="Code-barres (facultatif)" value={barcode} onChange={setBarcode} />}
      </form>
      <FormError text={error} />
    </OvDialog>
  )
}

/** The unit's share of the price, rounded up to the next 5 francs; 0 when there is none to suggest. */
function suggestedUnitPrice(parentPrice: number, factor: number): number {
  return factor > 0 ? Math.ceil(parentPrice / factor / 5) * 5 : 0
}
