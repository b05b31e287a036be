/*
 * Shows the buttons of the interface side by side: variants, sizes, icon buttons and count badges.
 * The variants go through GalleryButtonRow, which draws one button three times so that its states
 * can be compared; sizes and badges are written out below. No state is held here, and the actions
 * handed over are the shared one that does nothing, so a press changes nothing on the page.
 */
import {
  Check,
  CreditCard,
  History,
  type LucideIcon,
  Pencil,
  Percent,
  RefreshCw,
  SquareMousePointer,
  Trash2,
} from 'lucide-react'
import { formatMoney } from '../../common/format'
import { OvButton, type OvButtonVariant } from '../OvButton'
import { OvCountBadge } from '../OvCountBadge'
import { OvIconButton } from '../OvIconButton'
import { GalleryLabel, GalleryRow, GallerySection, nothing } from './GallerySection'

/**
 * The button without a size shows the default one. F4 is merely handed to the button as a text:
 * this component listens to no key.
 */
export function GalleryButtons() {
  return (
    <GallerySection
      icon={SquareMousePointer}
      title="Boutons"
      subtitle="Cinq variantes. Une seule action principale par écran."
    >
      <GalleryButtonRow name="Principal" variant="primary" label="Valider" icon={Check} />
      <GalleryButtonRow name="Secondaire" variant="secondary" label="Remise" icon={Percent} />
      <GalleryButtonRow name="Discret" variant="ghost" label="Annuler" />
      <GalleryButtonRow name="Danger" variant="danger" label="Supprimer" icon={Trash2} />
      <GalleryButtonRow name="Danger discret" variant="dangerGhost" label="Vider" icon={Trash2} />

      <GalleryLabel>Tailles</GalleryLabel>
      <GalleryRow gap={10}>
        <OvButton label="Petit" size="small" action={nothing} />
        <OvButton label="Normal" action={nothing} />
        <OvButton label="Grand" size="large" action={nothing} />
        <OvButton label={`Payer ${formatMoney(11500)}`} icon={CreditCard} shortcut="F4" size="xl" action={nothing} />
      </GalleryRow>

      <GalleryLabel>Icônes et compteurs</GalleryLabel>
      <GalleryRow gap={10}>
        <OvIconButton icon={RefreshCw} label="Actualiser" action={nothing} />
        <OvIconButton icon={Pencil} label="Modifier" compact action={nothing} />
        <OvIconButton icon={History} label="Historique" bordered action={nothing} />
        <OvButton
          label="En pause"
          variant="secondary"
          count={<OvCountBadge count={2} tone="brand" />}
          action={nothing}
        />
        <OvCountBadge count={10} tone="brand" />
        <OvCountBadge count={3} tone="warn" />
        <OvCountBadge count={2} tone="err" />
        <OvCountBadge count={18} tone="neutral" />
      </GalleryRow>
    </GallerySection>
  )
}

/**
 * Apart from name, which is the text before the row, these go to the three buttons as they are: a
 * prop added here reaches them without another change.
 */
interface GalleryButtonRowProps {
  name: string
  variant: OvButtonVariant
  label: string
  icon?: LucideIcon
}

/** One variant: at rest, disabled, busy. */
function GalleryButtonRow({ name, ...button }: GalleryButtonRowProps) {
  // The second button is disabled by having no action. In the third, label stands after the spread
  // and so wins: "Valider" becomes "En cours…", while variant and icon stay.
  return (
    <GalleryRow gap={10}>
      <span className="w-32.5 font-bold">{name}</span>
      <OvButton {...button} action={nothing} />
      <OvButton {...button} />
      <OvButton {...button} label="En cours…" busy action={nothing} />
    </GalleryRow>
  )
}
