/*
 * Draws the part of the gallery that tries out windows, messages and the waiting sign, with
 * made-up content throughout. Each button goes through one small helper, which runs a function
 * that opens a dialog, a date picker, a toast or a snack bar. Windows shown with `showDialog`
 * receive a `close` function and pass it on to their own buttons. The answers are dropped, except
 * for the single date, which comes back as a toast.
 */
import { AppWindow, EllipsisVertical, PackagePlus, Pencil, Share2, Trash2 } from 'lucide-react'
import { formatDate } from '../../common/format'
import { AmountField } from '../AmountField'
import { BarcodeField } from '../BarcodeField'
import { DateField } from '../DateField'
import { FormDialog } from '../FormDialog'
import { OvButton } from '../OvButton'
import { OvIconBadge } from '../OvIconBadge'
import { OvIconButton } from '../OvIconButton'
import { OvLoading } from '../OvLoading'
import { OvMenu } from '../OvMenu'
import { OvSheet } from '../OvSheet'
import { OvSwitch } from '../OvSwitch'
import { OvTextArea } from '../OvTextArea'
import { OvTextField } from '../OvTextField'
import { pickDate } from '../pickDate'
import { pickDateRange } from '../pickDateRange'
import { QuantityField } from '../QuantityField'
import { showAppSnack } from '../showAppSnack'
import { showConfirmDialog } from '../showConfirmDialog'
import { showDialog } from '../showDialog'
import { showToast } from '../showToast'
import { useForm } from '../useForm'
import { GalleryLabel, GalleryRow, GallerySection, nothing } from './GallerySection'

/**
 * Taken once, when the module loads: a gallery left open past midnight still starts its pickers on
 * the day before.
 */
const today = new Date()
/**
 * Months count from 0, so 11 is December: loaded in 2025, the range runs from 1 January 2020 to 31
 * December 2027. Both pickers and the date field of the form spread this object, so its keys must
 * stay `first` and `last`.
 */
const days = { first: new Date(2020, 0, 1), last: new Date(today.getFullYear() + 2, 11, 31) }

export function GalleryWindows() {
  return (
    <GallerySection
      icon={AppWindow}
      title="Fenêtres et messages"
      subtitle="Échap ferme la dernière ouverte ; le bouton qui l’a ouverte retrouve le focus."
    >
      <GalleryRow>
        <Opener label="Confirmation" open={confirmPause} />
        <Opener label="Suppression" open={confirmDeletion} />
        <Opener label="Formulaire" open={() => showDialog(close => <ArticleDialog close={close} />)} />
        <Opener label="Feuille" open={() => showDialog(close => <PriceTypeSheet close={close} />)} />
        <Opener label="Date" open={() => pickDate({ ...days, initial: today }).then(tellDate)} />
        <Opener label="Période" open={() => pickDateRange({ ...days, initial: { start: today, end: today } })} />
        <OvMenu
          trigger={<OvIconButton icon={EllipsisVertical} label="Plus d’actions" bordered />}
          entries={[
            { label: 'Modifier', icon: Pencil, action: nothing },
            { label: 'Partager', icon: Share2 },
            { label: 'Supprimer', icon: Trash2, danger: true, action: confirmDeletion },
          ]}
        />
      </GalleryRow>

      <GalleryLabel>Messages</GalleryLabel>
      <GalleryRow>
        <Opener label="Réussite" open={() => showToast('Commande envoyée', { tone: 'ok' })} />
        <Opener
          label="Refus"
          open={() => showToast('Impossible', { tone: 'warn', detail: 'Une commande est en cours.' })}
        />
        <Opener label="Échec" open={() => showToast('Impression échouée', { tone: 'err' })} />
        <Opener label="Barre verte" open={() => showAppSnack('Produit créé avec succès')} />
        <Opener label="Barre rouge" open={() => showAppSnack('Erreur : imprimante injoignable', { error: true })} />
      </GalleryRow>

      <GalleryLabel>Attente</GalleryLabel>
      <div className="h-20">
        <OvLoading />
      </div>
    </GallerySection>
  )
}

/**
 * `open` may return anything, so functions that give a promise and those that give nothing both
 * fit without a wrapper.
 */
const Opener = ({ label, open }: { label: string; open: () => unknown }) => (
  <OvButton label={label} variant="secondary" action={open} />
)

/**
 * `pickDate` gives undefined when the user leaves without choosing; the `&&` then skips the toast,
 * and `formatDate` never gets a missing date.
 */
const tellDate = (date?: Date) => date && showToast(formatDate(date))

const confirmPause = () =>
  showConfirmDialog({
    title: 'Vente en cours',
    message: 'Le panier contient une vente au comptoir. La mettre en pause pour ouvrir cette commande ?',
    confirm: 'Mettre en pause',
  })

/**
 * Shared by the button and the red menu entry, so both ask the same question. Nothing is deleted
 * whatever the answer.
 */
const confirmDeletion = () =>
  showConfirmDialog({
    title: 'Supprimer la table 4 ?',
    message: 'Les ventes passées restent dans les rapports.',
    confirm: 'Supprimer',
    danger: true,
  })

/** Shows every kind of field in a form of its own. */
function ArticleDialog({ close }: { close: () => void }) {
  // Price and quantity are held as text, like the name. The cast on `expiry` widens its type: from
  // a bare undefined, TypeScript wouldn't accept a Date later.
  const { form, change, field } = useForm({
    name: '',
    barcode: '',
    price: '',
    quantity: '1',
    expiry: undefined as Date | undefined,
    notes: '',
    isActive: true,
  })
  // `submit` is `close` only while there is a name: "A" will do, and so will a single space, as
  // nothing is trimmed. Submitting just closes the dialog, and what was entered is lost.
  return (
    <FormDialog
      title="Nouvel article"
      icon={<OvIconBadge icon={PackagePlus} hue="orange" size={48} />}
      width={420}
      confirm="Enregistrer"
      submit={form.name ? close : undefined}
      close={close}
    >
      <OvTextField label="Nom *" help="Tel qu’il figure sur la boîte" {...field('name')} />
      <BarcodeField label="Code-barres" {...field('barcode')} />
      <AmountField label="Prix de vente" {...field('price')} />
      <QuantityField label="Quantité" whole {...field('quantity')} />
      <DateField label="Péremption" value={form.expiry} onChange={expiry => change({ expiry })} {...days} />
      <OvTextArea label="Notes" {...field('notes')} />
      <OvSwitch label="En vente" checked={form.isActive} onChange={isActive => change({ isActive })} />
    </FormDialog>
  )
}

/**
 * Each choice closes the sheet without saying which one was pressed. The labels double as React
 * keys, so they must differ.
 */
function PriceTypeSheet({ close }: { close: () => void }) {
  return (
    <OvSheet title="Changer le type de prix" onClose={close}>
      <div className="flex flex-col gap-2">
        {['Détail', 'Demi-gros', 'Gros'].map(label => (
          <OvButton key={label} label={label} variant="secondary" size="large" expand action={close} />
        ))}
      </div>
    </OvSheet>
  )
}
