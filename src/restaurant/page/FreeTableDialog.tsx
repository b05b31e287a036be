import type { DiningTable } from '../../data/db/tables'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { showDialog } from '../../ui/showDialog'
import type { DiningTableStatus } from '../DiningRoom'

/** Where an order moves to; none when the user left. */
export const chooseFreeTable = (free: DiningTableStatus[]) =>
  showDialog<DiningTable>(close => (
    <OvDialog
      title="Transférer vers la table…"
      width={420}
      onClose={close}
      actions={<OvButton label="Annuler" variant="ghost" action={close} />}
    >
      {free.length === 0 && <OvEmptyState pattern="centre" title="Aucune table libre pour le moment." />}
      <div className="grid grid-cols-[repeat(auto-fill,minmax(90px,1fr))] gap-2">
        {free.map(({ table, area }) => (
          <button
            key={table.id}
            type="button"
            onClick={() => close(table)}
            className="flex min-h-18 flex-col items-center justify-center rounded-card border border-control bg-surface px-1 py-2 text-center hover:border-control-hovered hover:bg-surface-hovered"
          >
            <span className="line-clamp-3 max-w-full display-20 wrap-anywhere">{table.name}</span>
            {area && <span className="max-w-full truncate body-12 text-muted">{area.name}</span>}
          </button>
        ))}
      </div>
    </OvDialog>
  ))
