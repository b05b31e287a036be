import { Printer, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { host, useRecording } from '../../app/page/host'
import { isRouteVisible } from '../../app/page/menuModel'
import { goBack, openPage } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { useBottomInset } from '../../app/page/useBottomInset'
import { isRefused } from '../../app/Refused'
import { usePermissionSet } from '../../auth/page/useAuth'
import { LotsSection } from '../../stock/page/LotsSection'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvHideOnKeyboard } from '../../ui/OvHideOnKeyboard'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import { ClassificationSection } from './ClassificationSection'
import { GeneralSection } from './GeneralSection'
import { MedicineSection } from './MedicineSection'
import { OptionsSection } from './OptionsSection'
import { PriceSection } from './PriceSection'
import { changedPhoto, type ProductForm, productDraft } from './productForm'
import { SaleUnitsSection } from './SaleUnitsSection'
import { StockSection } from './StockSection'
import { useFormKeys } from './useFormKeys'
import { useProductForm } from './useProductForm'
import { useProductPhoto } from './useProductPhoto'
import { useUnsavedChanges } from './useUnsavedChanges'

interface ProductFormPageProps {
  /** None for a new product. */
  id?: number
  opened: ProductForm
  isUnderReview: boolean
}

export function ProductFormPage({ id, opened, isUnderReview }: ProductFormPageProps) {
  const place = useRef<HTMLFormElement>(null)
  const handle = useProductForm(opened)
  const photoPicking = useProductPhoto(handle)
  const leaveFor = useUnsavedChanges(handle.isChanged)
  const recording = useRecording()
  const [busy, setBusy] = useState(false)
  const { form, changes, change } = handle
  const isNew = id === undefined

  async function finish(work: Promise<unknown>, success: string) {
    setBusy(true)
    try {
      await work
      showAppSnack(success)
      leaveFor('/products')
    } catch (error) {
      showAppSnack(isRefused(error) ? error.message : `Erreur: ${(error as Error).message}`, { error: true })
      setBusy(false)
      showFault()
    }
  }

  async function save() {
    if (busy || photoPicking.isPicking) return
    if (!handle.check()) return showFault()
    const draft = { ...productDraft(form, changes, id), photo: changedPhoto(changes) }
    // Only a new product brings its stock with it; an edit can be sent twice.
    if (isNew) await finish(recording.products.save(draft), 'Produit créé avec succès')
    else await finish(host.products.save(draft), 'Produit modifié avec succès')
  }

  async function remove(id: number) {
    if (await confirmDeletion()) await finish(host.products.deleteProducts([id]), 'Produit supprimé')
  }

  const showFault = () => place.current?.querySelector<HTMLElement>('[aria-invalid]')?.focus()

  useFormKeys(place, { onBarcode: barcode => change({ barcode }), submit: save })

  return (
    <OvPageScaffold
      title={isNew ? 'Nouveau produit' : 'Modifier le produit'}
      backRoute="/products"
      actions={!isNew && <ProductActions id={id} remove={busy ? undefined : () => remove(id)} />}
    >
      <div className="flex h-full flex-col">
        <div className="min-h-0 flex-1 overflow-y-auto px-6 py-4">
          <div className="mx-auto flex max-w-230 flex-col gap-4">
            <form ref={place} noValidate className="flex flex-col gap-4">
              <GeneralSection id={id} photoPicking={photoPicking} {...handle} />
              <MedicineSection isUnderReview={isUnderReview} {...handle} />
              <ClassificationSection {...handle} />
              <PriceSection {...handle} />
              <StockSection isNarcotic={opened.isMedicine && opened.list === 'narcotic'} {...handle} />
              <OptionsSection {...handle} />
            </form>
            {!isNew && form.trackStock && form.tracksBatches && <LotsSection productId={id} />}
            {!isNew && form.trackStock && <SaleUnitsSection productId={id} />}
          </div>
        </div>
        <SaveBar
          label={isNew ? 'Créer le produit' : 'Enregistrer les modifications'}
          busy={busy || photoPicking.isPicking}
          save={save}
        />
      </div>
    </OvPageScaffold>
  )
}

function ProductActions({ id, remove }: { id: number; remove?: () => void }) {
  const permissions = usePermissionSet()
  return (
    <>
      {isRouteVisible('/products/labels', permissions) && (
        <OvButton
          label="Étiquette"
          icon={Printer}
          variant="secondary"
          action={() => openPage(`/products/labels?ids=${id}`)}
          data-testid="print-label"
        />
      )}
      <OvButton label="Supprimer" icon={Trash2} variant="dangerGhost" action={remove} />
    </>
  )
}

function SaveBar({ label, busy, save }: { label: string; busy: boolean; save: () => void }) {
  useBottomInset(84)
  return (
    <OvHideOnKeyboard>
      <div className="px-3 pb-3">
        <OvGlassCard strong spacing={10} className="flex justify-end gap-3">
          <OvButton label="Annuler" variant="secondary" disabled={busy} action={() => goBack('/products')} />
          <OvButton label={label} busy={busy} shortcut="Ctrl+Entrée" action={save} />
        </OvGlassCard>
      </div>
    </OvHideOnKeyboard>
  )
}

function confirmDeletion(): Promise<boolean | undefined> {
  return showDialog<boolean>(close => (
    <OvDialog
      title="Supprimer le produit"
      icon={<OvIconBadge icon={Trash2} hue="slate" tone="err" size={52} />}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} autofocus />
          <OvButton label="Supprimer" variant="danger" action={() => close(true)} />
        </>
      }
    >
      <p className="text-center whitespace-pre-line">
        {'Êtes-vous sûr de vouloir supprimer ce produit ?\n\nCette action est irréversible.'}
      </p>
    </OvDialog>
  ))
}
