/*
 * Edits one category in a dialog, or creates one when none is given. The values it opened with are
 * kept beside the form, so that saving an existing category can send just the differences. Name
 * and colour also feed a preview at the bottom, which follows each change through the same icon
 * and hue functions as the category tiles. The dialog closes itself only once the save has
 * succeeded.
 */
import clsx from 'clsx'
import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Category } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { Icon } from '../../ui/Icon'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { hueAccentColor } from '../../ui/tokens'
import { differing, useForm } from '../../ui/useForm'
import { categoryPalette, earlierColors, newCategoryColor } from '../categoryPalette'
import { hueForColorHex } from '../hueForColorHex'
import { guessCategoryStyle } from './guessCategoryStyle'

/** `edited`: none for a new category. */
export function CategoryFormDialog({ edited, close }: { edited?: Category; close: () => void }) {
  // Serves twice: as the form's starting values and as the base that save compares with. A new
  // category starts with empty texts and the default colour, and a missing description becomes an
  // empty text.
  const opened = {
    name: edited?.name ?? '',
    description: edited?.description ?? '',
    color: edited?.color ?? newCategoryColor,
  }
  const { form, change, field } = useForm(opened)
  // Taken from the form and not from edited, so swatches and preview show the choice not yet
  // saved.
  const { name, color } = form
  const recording = useRecording()
  const { busy, submit } = useSubmission()

  function save() {
    // The id is what marks a draft as an existing category. It is added outside the comparison,
    // since it is not a field of the form. A new category sends the whole form, without an id.
    const draft = edited ? { id: edited.id, ...differing(form, opened) } : form
    // The two handlers exclude each other: after a failure close is not called, so the dialog
    // stays open with what was typed. The promise is returned to submit, which can then follow the
    // save to its end.
    submit(() => recording.categories.save(draft).then(close, showFailure))
  }

  return (
    <FormDialog
      title={edited ? 'Modifier la catégorie' : 'Nouvelle catégorie'}
      width={440}
      confirm={edited ? 'Enregistrer' : 'Créer'}
      submit={save}
      busy={busy}
      close={close}
    >
      <OvTextField
        label="Nom de la catégorie"
        autoCapitalize="sentences"
        maxLength={100}
        autoFocus={!edited}
        {...field('name')}
      />
      <OvTextArea label="Description (optionnel)" {...field('description')} />
      <Swatches title="Couleur">
        {categoryPalette.map(entry => (
          <Swatch
            key={entry.color}
            label={entry.label}
            ground={hueAccentColor(entry.hue)}
            selected={entry.color === color.toLowerCase()}
            choose={() => change({ color: entry.color })}
          />
        ))}
      </Swatches>
      <Swatches title="Autres couleurs">
        {earlierColors.map(earlier => (
          <Swatch
            key={earlier}
            label={earlier}
            ground={earlier}
            selected={earlier === color}
            choose={() => change({ color: earlier })}
          />
        ))}
      </Swatches>
      <div className="flex items-center gap-3 rounded-2xl bg-fill p-3">
        <OvIconBadge icon={guessCategoryStyle(name)} hue={hueForColorHex(color)} size={40} />
        <div className="min-w-0">
          <div className="truncate font-semibold text-strong">{name.trim() || 'Aperçu'}</div>
          <div className="body-12.5 text-muted">Couleur et icône affichées en caisse</div>
        </div>
      </div>
    </FormDialog>
  )
}

/**
 * A fieldset with its legend, so that a screen reader announces the title for the group of
 * buttons.
 */
function Swatches({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset>
      <legend className="pb-2 body-13 font-semibold text-strong">{title}</legend>
      <div className="grid w-fit grid-cols-6 gap-3">{children}</div>
    </fieldset>
  )
}

/**
 * The ground is any CSS background: an accent colour for the palette, the stored colour itself for
 * the earlier ones.
 */
type SwatchProps = { label: string; ground: string; selected: boolean; choose: () => void }

/**
 * It keeps no state of its own: selected comes from the form, and choose writes there. The button
 * has a type of its own, as one without would submit a form around it. The label is the only name
 * it has for a screen reader, since it shows just a colour and a tick.
 */
function Swatch({ label, ground, selected, choose }: SwatchProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={label}
      aria-pressed={selected}
      onClick={choose}
      className={clsx(
        'flex size-9 items-center justify-center rounded-full text-white outline-offset-2 touch:size-11',
        selected && 'ring-2 ring-(--strong) ring-offset-2 ring-offset-surface',
      )}
      style={{ background: ground }}
    >
      {selected && <Icon icon={Check} />}
    </button>
  )
}
