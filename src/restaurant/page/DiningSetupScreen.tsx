/*
 * Lists the areas as cards with their tables as chips, and lets the user add, rename and remove
 * both. AreaCards sorts the loaded tables under their areas and puts those without one in a last
 * card. The functions at the end each ask the user first, then send the change to the host and
 * show a failure if it comes back. None of them touches the list on screen: the cards follow what
 * useDiningRoom delivers next.
 */
import { LayoutGrid, Pencil, Plus, Trash2, UtensilsCrossed } from 'lucide-react'
import { plural } from '../../common/format'
import type { DiningArea, DiningTable } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { DiningRoom } from '../DiningRoom'
import { openDiningTableDialog } from './DiningTableDialog'
import { askName } from './NameDialog'
import { RemovableChip } from './RemovableChip'
import { useDiningRoom } from './useDiningRoom'

/** Rooms and tables, as whoever manages the restaurant sets them up. */
export function DiningSetupScreen() {
  // Its data is undefined until loaded, and the header buttons work before that. A table added so
  // early gets an empty list of areas, and the dialog then leaves out the choice of room.
  const room = useDiningRoom()
  return (
    <OvPageScaffold
      title="Salles et tables"
      backRoute="/tables"
      actions={
        <>
          <HeaderActionButton icon={LayoutGrid} label="Nouvelle salle" action={() => nameArea()} />
          <HeaderActionButton
            icon={Plus}
            label="Nouvelle table"
            primary
            action={() => openDiningTableDialog(room.data?.areas ?? [])}
          />
        </>
      }
    >
      <OvLoaded query={room} failure="Impossible de charger les salles et les tables">
        {room => <AreaCards room={room} />}
      </OvLoaded>
    </OvPageScaffold>
  )
}

function AreaCards({ room: { areas, tables } }: { room: DiningRoom }) {
  // Without an id it finds the tables that have no area, because area?.id is undefined for them as
  // well. It scans all tables for each card, which keeps their order as loaded.
  const tablesOf = (areaId?: number) => tables.filter(({ area }) => area?.id === areaId).map(({ table }) => table)
  const roomless = tablesOf(undefined)
  // Both counts must be zero. Tables without an area are enough to show cards, and so is an area
  // that has no tables yet.
  if (areas.length + roomless.length === 0) {
    return <OvEmptyState pattern="corner" title="Aucune salle ni table" text="Commencez par « Nouvelle table »." />
  }
  // An area gets its card even when empty, so that it can still be renamed or deleted. The card
  // without an area appears only while it has tables to show.
  return (
    <div className="flex h-full flex-col gap-4 overflow-y-auto p-3 pb-6">
      {areas.map(area => (
        <AreaCard key={area.id} area={area} tables={tablesOf(area.id)} areas={areas} />
      ))}
      {roomless.length > 0 && <AreaCard tables={roomless} areas={areas} />}
    </div>
  )
}

interface AreaCardProps {
  /** None for the tables that stand in no room. */
  area?: DiningArea
  /**
   * Only those of this card, already filtered by AreaCards.
   */
  tables: DiningTable[]
  /**
   * All areas of the restaurant, not just this card's: they are passed on to the table dialog as
   * the rooms to choose from.
   */
  areas: DiningArea[]
}

/**
 * Without an area the card is titled "Sans salle" and has no rename or delete buttons, since there
 * is no record behind it to change.
 */
function AreaCard({ area, tables, areas }: AreaCardProps) {
  return (
    <OvSectionCard spacing={16} className="shrink-0">
      <div className="mb-3 flex items-center gap-3">
        <OvIconBadge icon={UtensilsCrossed} hue="teal" size={32} />
        <h2 className="min-w-0 truncate display-15 font-bold">{area?.name ?? 'Sans salle'}</h2>
        <span className="flex-1 body-12.5 whitespace-nowrap text-muted">
          {tables.length} table{plural(tables.length)}
        </span>
        {area && (
          <>
            <OvIconButton icon={Pencil} label="Renommer" compact action={() => nameArea(area)} />
            <OvIconButton
              icon={Trash2}
              label="Supprimer la salle"
              compact
              color="var(--error-text)"
              action={() => deleteArea(area)}
            />
          </>
        )}
      </div>
      <div className="flex flex-wrap gap-2">
        {tables.map(table => (
          <RemovableChip
            key={table.id}
            label={`${table.name} · ${table.seats} pl.`}
            action={() => openDiningTableDialog(areas, table)}
            removeLabel={`Supprimer la table ${table.name}`}
            remove={() => deleteTable(table)}
          />
        ))}
        <OvButton
          label="Ajouter"
          icon={Plus}
          variant="ghost"
          size="small"
          action={() => openDiningTableDialog(areas)}
        />
      </div>
    </OvSectionCard>
  )
}

/** A new room, unless one is given. */
async function nameArea(area?: DiningArea): Promise<void> {
  const title = area ? 'Renommer la salle' : 'Nouvelle salle'
  // Starts from the present name when renaming; for a new room initial is undefined and the field
  // opens empty.
  const name = await askName({ title, label: 'Nom (Salle, Terrasse, Étage…)', initial: area?.name })
  // An undefined name means the user left or typed only blanks, and nothing is saved then. The id
  // decides between the two uses: with one the existing area is saved, without one a new area. The
  // call isn't awaited, so catch is what keeps a rejection from going unhandled.
  if (name) host.diningRoom.saveArea(name, area?.id).catch(showFailure)
}

async function deleteArea({ id, name }: DiningArea): Promise<void> {
  // Nothing is sent before the answer, and the question names the same record whose id is used
  // afterwards.
  const isSure = await confirmRemoval({
    title: `Supprimer ${name} ?`,
    message: 'Ses tables sont conservées, sans salle.',
  })
  // Not awaited: this function ends once the removal has been started, and a later failure is
  // shown by the catch.
  if (isSure) host.diningRoom.deleteArea(id).catch(showFailure)
}

/**
 * Same course as deleteArea: ask, then remove by id, with a failure shown and the list left to
 * refresh by itself.
 */
async function deleteTable({ id, name }: DiningTable): Promise<void> {
  const isSure = await confirmRemoval({
    title: `Supprimer la table ${name} ?`,
    message: 'Les ventes passées restent dans les rapports.',
  })
  if (isSure) host.diningRoom.deleteTable(id).catch(showFailure)
}
