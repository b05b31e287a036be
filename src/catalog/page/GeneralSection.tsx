/*
 * Edits the photo, name, SKU, barcode and description of a product. It holds no state: values come
 * from the form handle, and each edit goes back through field or change. A barcode can be typed,
 * scanned or generated, and all three ways end in the same form field, so nothing is stored before
 * the form is saved.
 */
import { Barcode, Package } from 'lucide-react'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { openBarcodeScanner } from '../../ui/openBarcodeScanner'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { ScanButton } from '../../ui/ScanButton'
import { ProductBarcodeField } from './ProductBarcodeField'
import { ProductPhotoField } from './ProductPhotoField'
import type { FormHandle } from './useProductForm'
import type { PhotoPicking } from './useProductPhoto'

interface GeneralSectionProps extends FormHandle {
  /** None for a new product. */
  id?: number
  /**
   * Handed on whole to the photo field. Only removing the photo is done here, by setting it to
   * null in the form.
   */
  photoPicking: PhotoPicking
}

/**
 * The id tells a new product from an existing one: without it the name field takes the focus. The
 * barcode field receives it too, as productId.
 */
export function GeneralSection({ id, form, change, field, photoPicking }: GeneralSectionProps) {
  async function scan() {
    const barcode = await openBarcodeScanner("Code-barres de l'article")
    // A scan that yields nothing leaves the barcode already in the field untouched.
    if (barcode) change({ barcode })
  }
  // Replaces whatever the field holds, but only once the host has answered: if the request fails,
  // change is not reached, the earlier barcode remains and the error is shown.
  async function generate() {
    try {
      // The host gives the number out, not the page. It goes into the form like a typed one and
      // can still be edited.
      change({ barcode: await host.products.nextInternalBarcode() })
    } catch (error) {
      showFailure(error)
    }
  }

  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={Package} hue="orange" title="Informations générales" />
      <ProductPhotoField photo={form.photo} removeProductPhoto={() => change({ photo: null })} {...photoPicking} />
      <OvTextField
        label="Nom du produit *"
        hint="Ex : Doliprane 1000 mg, boîte de 8"
        autoCapitalize="sentences"
        autoFocus={id === undefined}
        {...field('name')}
      />
      <ResponsiveFieldRow>
        <OvTextField label="Code SKU" hint="Auto-généré si vide" autoCapitalize="characters" {...field('sku')} />
        <ProductBarcodeField
          productId={id}
          label="Code-barres"
          hint="Scanner, saisir ou générer"
          {...field('barcode')}
          trailing={
            <>
              <ScanButton action={scan} compact />
              <OvIconButton
                icon={Barcode}
                label="Générer un code interne (article sans code-barres)"
                compact
                action={generate}
                data-testid="generate-barcode"
              />
            </>
          }
          data-testid="barcode-field"
        />
      </ResponsiveFieldRow>
      <OvTextArea
        label="Description"
        hint="Description optionnelle..."
        autoCapitalize="sentences"
        {...field('description')}
      />
    </OvSectionCard>
  )
}
