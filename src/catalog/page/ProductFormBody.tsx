/*
 * Shows the fields of one product and saves them. useProductForm holds what is typed and what has
 * changed, and the sections work on that shared handle. Saving goes through steps that can each
 * stop it: a photo still being picked, figures that are not confirmed, unit prices left without an
 * answer. Only then is a draft recorded, together with the unit prices and the photo. Lots and
 * sale units stand outside the form element and appear only for an existing product whose stock is
 * tracked.
 */
import { useQuery } from '@tanstack/react-query'
import { Package } from 'lucide-react'
import { useRef } from 'react'
import { useSearchParams } from 'react-router'
import { readAmountField } from '../../common/fieldFormat'
import type { Product } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { LotsSection } from '../../stock/page/LotsSection'
import { Form } from '../../ui/Form'
import { goBack, openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvHideOnKeyboard } from '../../ui/OvHideOnKeyboard'
import { showAppSnack } from '../../ui/showAppSnack'
import { useBarInset } from '../../ui/useBottomInset'
import type { LastWork } from '../../ui/useLastWork'
import { askUnitPrices } from './askUnitPrices'
import { ClassificationSection } from './ClassificationSection'
import { confirmFigures } from './confirmFigures'
import { GeneralSection } from './GeneralSection'
import { MedicineSection } from './MedicineSection'
import { OptionsSection } from './OptionsSection'
import { PriceSection } from './PriceSection'
import { changedPhoto, type ProductForm, priceField, productDraft, unusualPrices } from './productForm'
import { parentPackOf, SaleUnitsSection } from './SaleUnitsSection'
import { StockSection } from './StockSection'
import { usePriceTypes } from './useCatalogue'
import { useProductForm } from './useProductForm'
import { useProductPhoto } from './useProductPhoto'

interface ProductFormBodyProps {
  /** None for a new product. */
  id?: number
  /**
   * The product as it was before typing. Saving compares with it to find unusual prices and to
   * know the former retail price.
   */
  opened: ProductForm
  isUnderReview: boolean
  lastWork: LastWork
}

export function ProductFormBody({ id, opened, isUnderReview, lastWork }: ProductFormBodyProps) {
  // place is the ref of the scrolling area and save wraps the work of saving; the rest is what the
  // sections and the photo picker share.
  const { place, save, ...handle } = useProductForm(opened, lastWork)
  const photoPicking = useProductPhoto(handle)
  const recording = useRecording()
  const priceTypes = usePriceTypes()
  const { form, changes, change } = handle
  const isNew = id === undefined
  // A hook can't be skipped for a new product, so 0 fills the place of the id and enabled keeps
  // the query from running. Without a box the product is shown with its own medicine and
  // classification sections.
  const { data: box } = useQuery({ ...parentPackOf(id ?? 0), enabled: !isNew })
  /** It was created out of a delivery, which brings its stock. */
  const isReceived = useSearchParams()[0].has('received')

  function saveProductForm() {
    // Submitting the form leads here as well as the button in the bar, so the wait for the photo
    // is checked here too. Otherwise the product could be recorded without the photo being
    // prepared.
    if (photoPicking.isPicking) return
    save(async () => {
      // A figure that is not confirmed ends the work before anything is recorded, and without a
      // step for leaving the form.
      if (!(await confirmFigures(unusualPrices(form, changes, opened, priceTypes)))) return undefined
      // A new product has no unit prices to ask about. Its empty Map is still truthy and passes
      // the next check, whereas a missing answer from askUnitPrices stops the save.
      const unitPrices = isNew ? new Map() : await askUnitPrices(id, retailPriceIn(opened), retailPriceIn(form))
      if (!unitPrices) return undefined
      // Awaited before the messages, so a failed recording announces no success and doesn't reach
      // the step that leaves.
      await recording.products.save({ ...productDraft(form, changes, id), unitPrices, photo: changedPhoto(changes) })
      if (isReceived) showAppSnack('Produit créé : ajoutez-le maintenant à la livraison', { tone: 'info' })
      else showAppSnack(isNew ? 'Produit créé avec succès' : 'Produit modifié avec succès')
      // Handed back rather than called, so that save decides when the form is left.
      return () => goBack('/products')
    })
  }

  // The conditions on lots and sale units read the typed form, not the opened product: unticking
  // stock tracking hides both sections before anything is saved.
  return (
    <div className="flex h-full flex-col">
      <div ref={place} className="min-h-0 flex-1 scroll-py-3 overflow-y-auto p-3">
        <div className="mx-auto flex max-w-230 flex-col gap-4">
          <Form submit={saveProductForm}>
            <GeneralSection id={id} photoPicking={photoPicking} {...handle} />
            {box ? (
              <BoxCallout {...box.parent} />
            ) : (
              <>
                <MedicineSection isUnderReview={isUnderReview} {...handle} />
                <ClassificationSection
                  categoryId={form.categoryId}
                  unitId={form.unitId}
                  taxRateId={form.taxRateId}
                  change={change}
                />
              </>
            )}
            <PriceSection isUnit={Boolean(box)} {...handle} />
            <StockSection
              isNarcotic={opened.isMedicine && opened.list === 'narcotic'}
              isReceived={isReceived}
              {...handle}
            />
            <OptionsSection isUnit={Boolean(box)} {...handle} />
          </Form>
          {!isNew && form.trackStock && form.tracksBatches && <LotsSection productId={id} />}
          {!isNew && form.trackStock && <SaleUnitsSection productId={id} price={retailPriceIn(form)} />}
        </div>
      </div>
      <SaveBar
        label={isNew ? 'Créer le produit' : 'Enregistrer les modifications'}
        busy={lastWork.busy}
        isWaiting={photoPicking.isPicking}
        save={saveProductForm}
      />
    </div>
  )
}

/** A unit follows its box in all this: changed here, it would be undone when the next one is opened. */
const BoxCallout = ({ id, name }: Pick<Product, 'id' | 'name'>) => (
  <OvCallout
    icon={Package}
    tone="info"
    title={`Délivrance, catégorie, taxe, prix d’achat et lots : ceux de « ${name} ».`}
    trailing={
      <OvButton
        label="Ouvrir sa fiche"
        variant="secondary"
        size="small"
        action={() => openPage(`/products/${id}/edit`)}
      />
    }
  />
)

/**
 * Reads the text as typed, and a form without this field is read like an empty one.
 */
const retailPriceIn = (form: ProductForm) => readAmountField(form[priceField(1)] ?? '')

interface SaveBarProps {
  label: string
  busy: boolean
  /** A photo is on its way into the form. */
  isWaiting: boolean
  save: () => void
}

/**
 * Cancelling is blocked only by running work, saving by a photo on its way as well. With busy
 * false and isWaiting true, the user can still leave but the save button shows as busy.
 */
function SaveBar({ label, busy, isWaiting, save }: SaveBarProps) {
  const bar = useRef<HTMLDivElement>(null)
  useBarInset(bar)
  return (
    <OvHideOnKeyboard>
      <div ref={bar} className="px-3 pb-3">
        <OvGlassCard strong spacing={10} className="flex flex-wrap justify-end gap-3">
          <OvButton label="Annuler" variant="secondary" disabled={busy} action={() => goBack('/products')} />
          <OvButton label={label} busy={busy || isWaiting} shortcut="Ctrl+Entrée" action={save} />
        </OvGlassCard>
      </div>
    </OvHideOnKeyboard>
  )
}
