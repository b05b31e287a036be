/*
 * Asks for a number of guests through plus and minus buttons or chips for the usual counts, all
 * changing one shared state. The number reaches the caller just when the table is opened; leaving
 * in another way is meant to give none.
 */
import { Minus, Plus, Users, UtensilsCrossed } from 'lucide-react'
import { useState } from 'react'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { showDialog } from '../../ui/showDialog'

/** How many guests sit at a table; none when the user left without saying so. */
export const showCoversDialog = (title: string, initial: number) =>
  showDialog<number>(close => <CoversDialog title={title} initial={initial} close={close} />)

interface CoversDialogProps {
  title: string
  initial: number
  close: (covers?: number) => void
}

/**
 * The upper bound for stepping; the lower one is 1.
 */
const mostCovers = 99
/**
 * Offered as chips for one press. A larger number, such as 12, is reached by stepping and leaves
 * all chips unselected.
 */
const usualCovers = [1, 2, 3, 4, 5, 6, 7, 8]

function CoversDialog({ title, initial, close }: CoversDialogProps) {
  // Starts from the caller's number as it is: the bounds apply once a step is taken.
  const [covers, setCovers] = useState(initial)
  // Builds the handler for a button. It works from the latest state rather than the number last
  // drawn, so quick repeated steps all count. The bounds hold here too, though the buttons lose
  // their action at the limits: 99 plus 1 stays 99, and 1 minus 1 stays 1.
  const step = (change: number) => () => setCovers(covers => Math.min(mostCovers, Math.max(1, covers + change)))
  return (
    <OvDialog
      title={title}
      icon={<OvIconBadge icon={Users} hue="teal" size={48} />}
      width={420}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Ouvrir la table" icon={UtensilsCrossed} action={() => close(covers)} autofocus />
        </>
      }
    >
      <p className="text-center body-13 font-semibold text-muted">Nombre de couverts</p>
      <div className="my-3 flex items-center justify-center gap-2">
        <OvIconButton
          icon={Minus}
          label="Un couvert de moins"
          bordered
          data-repeats
          action={covers > 1 ? step(-1) : undefined}
        />
        <output className="w-22 text-center figure-(--size)" style={{ '--size': 40 } as object}>
          {covers}
        </output>
        <OvIconButton
          icon={Plus}
          label="Un couvert de plus"
          bordered
          data-repeats
          action={covers < mostCovers ? step(1) : undefined}
        />
      </div>
      <div className="flex flex-wrap justify-center gap-1.5">
        {usualCovers.map(count => (
          <OvFilterChip
            key={count}
            label={String(count)}
            hue="teal"
            selected={count === covers}
            action={() => setCovers(count)}
          />
        ))}
      </div>
    </OvDialog>
  )
}
