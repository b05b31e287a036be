import { Plus } from 'lucide-react'
import { host } from '../../link/page/host'
import { saveSetting } from '../../settings/page/saveSetting'
import { OvButton } from '../../ui/OvButton'
import { askName } from './NameDialog'
import { RemovableChip } from './RemovableChip'

/** What is offered when a note is written for the kitchen. */
export function QuickNotesEditor({ notes }: { notes: string[] }) {
  const save = (notes: string[]) => saveSetting(host.restaurant.saveQuickNotes(notes))

  async function addQuickNote() {
    const note = await askName({ title: 'Nouvelle note rapide', hint: 'Ex. Sauce à part', confirm: 'Ajouter' })
    if (note && !notes.includes(note)) save([...notes, note])
  }

  return (
    <div className="flex flex-wrap gap-2 p-4">
      {notes.map((note, index) => (
        <RemovableChip
          key={index}
          label={note}
          removeLabel={`Retirer « ${note} »`}
          remove={() => save(notes.toSpliced(index, 1))}
        />
      ))}
      <OvButton label="Ajouter" icon={Plus} variant="ghost" size="small" action={addQuickNote} />
    </div>
  )
}
