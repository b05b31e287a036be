/*
 * Asks for the name, seats and area of a table, and saves either one existing table or up to fifty
 * new ones in a single call. The form holds its numbers as text, and save turns them into values,
 * checks the name and builds the list of names. The dialog closes only after the host has accepted
 * the tables; until then it stays open with what was typed.
 */
import type { DiningArea, DiningTable } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { QuantityField } from '../../ui/QuantityField'
import { showDialog } from '../../ui/showDialog'
import { useForm } from '../../ui/useForm'

/** For a new table unless one is given. */
export const openDiningTableDialog = (areas: DiningArea[], table?: DiningTable) =>
  showDialog(close => <DiningTableDialog areas={areas} table={table} close={() => close()} />)

interface DiningTableDialogProps {
  areas: DiningArea[]
  table?: DiningTable
  close: () => void
}

/**
 * Upper bound for the tables created by one save; a larger count is lowered to it without a
 * message.
 */
const mostAtOnce = 50

function DiningTableDialog({ areas, table, close }: DiningTableDialogProps) {
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()
  // Undefined for a new table, and also when the table's area is not among those given.
  const ownArea = areas.find(({ id }) => id === table?.areaId)
  // A new table starts in the first area. An existing one keeps its own, or null if that wasn't
  // found, which the select shows as "Sans salle".
  const { form, change, field, setFaults } = useForm({
    name: table?.name ?? '',
    seats: String(table?.seats ?? 4),
    count: '1',
    areaId: (table ? ownArea : areas[0])?.id ?? null,
  })

  function save() {
    const name = form.name.trim()
    // An emptied field is 0 as a number and is raised to 1; 80 is lowered to 50. When a table is
    // edited the field isn't shown, so the count stays 1.
    const count = Math.min(mostAtOnce, Math.max(1, Number(form.count)))
    if (!name) return setFaults({ name: 'Indiquez un nom ou un numéro.' })
    // Several names are made by counting up, which needs digits alone: "T5" is fine for one table
    // but refused for three.
    if (count > 1 && !/^\d+$/.test(name))
      return setFaults({ name: 'Pour en créer plusieurs, indiquez un numéro de départ (ex. 9).' })
    // Name 12 with count 3 gives "12", "13", "14". A single name is kept exactly as typed.
    const names = count === 1 ? [name] : Array.from({ length: count }, (_, index) => String(Number(name) + index))
    // An emptied seats field means 4, as for a new table; Number('') would have made it 0.
    const values = { seats: form.seats === '' ? 4 : Number(form.seats), areaId: form.areaId }
    // close comes after the await, so a failed save skips it and the form is kept.
    submit(async () => {
      await recording.diningRoom.saveTables(names, values, table?.id)
      close()
    })
  }

  return (
    <FormDialog
      title={table ? `Table ${table.name}` : 'Nouvelle table'}
      width={380}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
    >
      <OvTextField label="Nom ou numéro" hint="Ex. 5, T5, Bar 2" autoFocus {...field('name')} />
      <QuantityField label="Nombre de places" whole {...field('seats')} />
      {areas.length > 0 && (
        <OvSelect
          label="Salle"
          value={form.areaId}
          options={[...namedOptions(areas), { value: null, label: 'Sans salle' }]}
          onChange={areaId => change({ areaId })}
        />
      )}
      {!table && (
        <QuantityField
          label="Combien de tables ?"
          help="Plusieurs : numérotées à partir du nom (ex. 9 → 9, 10, 11)"
          whole
          {...field('count')}
        />
      )}
    </FormDialog>
  )
}
