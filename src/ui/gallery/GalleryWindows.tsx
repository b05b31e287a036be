import { AppWindow, EllipsisVertical, Pencil, Share2, Trash2, UserPlus } from 'lucide-react'
import { useState } from 'react'
import { formatDate } from '../../common/format'
import { FormDialog } from '../FormDialog'
import { OvButton } from '../OvButton'
import { OvIconBadge } from '../OvIconBadge'
import { OvIconButton } from '../OvIconButton'
import { OvLoading } from '../OvLoading'
import { OvMenu } from '../OvMenu'
import { OvSheet } from '../OvSheet'
import { OvTextField } from '../OvTextField'
import { pickDate } from '../pickDate'
import { pickDateRange } from '../pickDateRange'
import { showAppSnack } from '../showAppSnack'
import { showConfirmDialog } from '../showConfirmDialog'
import { showDialog } from '../showDialog'
import { showToast } from '../showToast'
import { GalleryLabel, GalleryRow, GallerySection, nothing } from './GallerySection'

const today = new Date()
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
        <Opener label="Formulaire" open={() => showDialog(close => <CustomerDialog close={close} />)} />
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

const Opener = ({ label, open }: { label: string; open: () => unknown }) => (
  <OvButton label={label} variant="secondary" action={open} />
)

const tellDate = (date?: Date) => date && showToast(formatDate(date))

const confirmPause = () =>
  showConfirmDialog({
    title: 'Vente en cours',
    message: 'Le panier contient une vente au comptoir. La mettre en pause pour ouvrir cette commande ?',
    confirm: 'Mettre en pause',
  })

const confirmDeletion = () =>
  showConfirmDialog({
    title: 'Supprimer la table 4 ?',
    message: 'Les ventes passées restent dans les rapports.',
    confirm: 'Supprimer',
    danger: true,
  })

function CustomerDialog({ close }: { close: () => void }) {
  const [name, setName] = useState('')
  return (
    <FormDialog
      title="Nouveau client"
      icon={<OvIconBadge icon={UserPlus} hue="rose" size={48} />}
      width={420}
      confirm="Enregistrer"
      submit={name ? close : undefined}
      close={close}
    >
      <OvTextField label="Nom *" value={name} onChange={setName} help="Tel qu’il figure sur l’ordonnance" />
    </FormDialog>
  )
}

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
