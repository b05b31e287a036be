/*
 * Shows text fields with an icon, a hint, a unit, an error and a disabled state. GalleryField
 * gives each sample its label and its own text, so typing in one leaves the others alone.
 */
import { Barcode, Hash, type LucideIcon, Tag, TextCursorInput, User } from 'lucide-react'
import { useId, useState } from 'react'
import { formatCount } from '../../common/format'
import { OvTextField } from '../OvTextField'
import { GalleryRow, GallerySection } from './GallerySection'

export function GalleryFields() {
  return (
    <GallerySection
      icon={TextCursorInput}
      title="Champs de saisie"
      subtitle="Libellé, aide, erreur qui dit quoi faire."
    >
      <GalleryRow gap={14}>
        <GalleryField label="Nom du client" icon={User} hint="Awa Koné" />
        <GalleryField label="Prix de vente" icon={Tag} initial={formatCount(4750)} unit="FCFA" />
        <GalleryField
          label="Référence de la transaction *"
          icon={Hash}
          hint="Numéro reçu par SMS"
          error="Saisissez la référence reçue par SMS"
        />
        <GalleryField label="Code-barres" icon={Barcode} initial="6 151100 012345" disabled />
      </GalleryRow>
    </GallerySection>
  )
}

interface GalleryFieldProps {
  label: string
  icon: LucideIcon
  /**
   * Read at the first render alone; afterwards the text belongs to the field's state.
   */
  initial?: string
  hint?: string
  unit?: string
  /**
   * A fixed text: nothing here checks what is typed, so typing doesn't take it away.
   */
  error?: string
  disabled?: boolean
}

function GalleryField({ label, initial = '', ...field }: GalleryFieldProps) {
  // Ties the label to its input; the ids differ from field to field, though the component is used
  // four times on one page.
  const id = useId()
  const [text, setText] = useState(initial)
  return (
    <div className="w-65 self-start">
      <label htmlFor={id} className="mb-1.5 block body-12.5 font-semibold text-secondary">
        {label}
      </label>
      <OvTextField id={id} value={text} onChange={setText} {...field} />
    </div>
  )
}
