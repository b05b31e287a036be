/*
 * Lets the user write, change or clear the kitchen note of one cart line. editLineKitchenNote
 * loads the quick notes, waits for the dialog and writes the answer to the cart. The dialog itself
 * changes nothing outside: it only closes with a text, or with none when the user gives up.
 */
import { NotebookPen } from 'lucide-react'
import { useState } from 'react'
import type { CartLine } from '../../cart/Cart'
import { setLineNote } from '../../cart/page/useCart'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { Form } from '../../ui/Form'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import { restaurantSettings } from './useRestaurantSettings'

interface KitchenNoteDialogProps {
  productName: string
  /**
   * The line's present note, empty if it has none; the button "Effacer" shows only when there is
   * one.
   */
  note: string
  quickNotes: string[]
  /** An empty text takes the note away. */
  close: (note?: string) => void
}

function KitchenNoteDialog({ productName, note, quickNotes, close }: KitchenNoteDialogProps) {
  // Quick notes are added to what is already there: "sans sel " and then "Piment" gives "sans sel,
  // Piment". Their chips are never marked as selected, and tapping one twice adds it twice.
  const [text, setText] = useState(note)
  // A text of blanks becomes empty and so clears the note, just like "Effacer".
  const save = () => close(text.trim())
  return (
    <OvDialog
      title={`Note pour la cuisine · ${productName}`}
      icon={<OvIconBadge icon={NotebookPen} hue="amber" size={48} />}
      width={420}
      persistent
      onClose={close}
      actions={
        <>
          {note && <OvButton label="Effacer" variant="dangerGhost" action={() => close('')} className="mr-auto" />}
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Enregistrer" action={save} />
        </>
      }
    >
      <Form submit={save}>
        <div className="flex flex-wrap gap-2">
          {quickNotes.map(quick => (
            <OvFilterChip
              key={quick}
              label={quick}
              selected={false}
              action={() => setText(text => [text.trim(), quick].filter(Boolean).join(', '))}
            />
          ))}
        </div>
        <OvTextArea
          label="Note"
          rows={2}
          hint="Ex. sans piment, sauce à part"
          autoFocus
          value={text}
          onChange={setText}
        />
      </Form>
    </OvDialog>
  )
}

export async function editLineKitchenNote(line: CartLine): Promise<void> {
  const { productName, notes = '', sentQuantity } = line
  try {
    // Takes the settings from the query cache if they are there and fetches them otherwise. If
    // that fails, no dialog opens and the failure is shown.
    const { quickNotes } = await queries.ensureQueryData(restaurantSettings)
    const note = await showDialog<string>(close => (
      <KitchenNoteDialog productName={productName} note={notes} quickNotes={quickNotes} close={close} />
    ))
    // Compared with undefined because an empty text is a real answer: it clears the note, and a
    // falsy test would throw it away.
    if (note === undefined) return
    setLineNote(line, note)
    // Only when part of the line has already gone to the kitchen and the text really differs;
    // saving an unchanged note gives no warning.
    if (sentQuantity > 0 && note !== notes)
      showAppSnack('Ce plat est déjà parti en cuisine : prévenez la cuisine de la nouvelle note.', { tone: 'warn' })
  } catch (error) {
    showFailure(error)
  }
}
