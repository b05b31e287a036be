/*
 * Shows the quick notes as removable chips with a button to add one. Notes have no id of their
 * own, so each change sends the whole new list to the host.
 */
import { Plus } from 'lucide-react'
import { host } from '../../link/page/host'
import { saveSetting } from '../../settings/page/saveSetting'
import { OvButton } from '../../ui/OvButton'
import { askName } from './NameDialog'
import { RemovableChip } from './RemovableChip'

/** What is offered when a note is written for the kitchen. */
export function QuickNotesEditor({ notes }: { notes: string[] }) {
  // Removal goes by index, and toSpliced returns a copy, so the list passed in as a prop stays
  // unchanged.
  return (
    <div className="flex flex-wrap gap-2 p-4">
      {notes.map((note, index) => (
        <RemovableChip
          key={index}
          label={note}
          removeLabel={`Retirer « ${note} »`}
          remove={() => saveRestaurantQuickNotes(notes.toSpliced(index, 1))}
        />
      ))}
      <OvButton label="Ajouter" icon={Plus} variant="ghost" size="small" action={() => addRestaurantQuickNote(notes)} />
    </div>
  )
}

async function addRestaurantQuickNote(notes: string[]): Promise<void> {
  const note = await askName({ title: 'Nouvelle note rapide', hint: 'Ex. Sauce à part', confirm: 'Ajouter' })
  // A note already in the list is dropped without a message; the comparison is exact, so "Sans
  // sel" and "sans sel" both fit.
  if (note && !notes.includes(note)) saveRestaurantQuickNotes([...notes, note])
}

const saveRestaurantQuickNotes = (notes: string[]) => saveSetting(host.restaurant.saveQuickNotes(notes))
