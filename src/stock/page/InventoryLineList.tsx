/*
 * Draws inventory lines as a virtual list of buttons. A row reads its label, quantities and
 * difference from the line it gets and hands that same line back through count when pressed;
 * nothing is stored here.
 */
import { Check, ChevronRight, Package, TriangleAlert } from 'lucide-react'
import { memo } from 'react'
import { formatQuantity } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { InventoryLineView } from '../inventory'

interface InventoryLineListProps {
  lines: InventoryLineView[]
  /** Without it the lines are only to be read. */
  count?: (line: InventoryLineView) => void
}

const idOf = ({ id }: InventoryLineView) => id

/**
 * The rowHeight of 62 goes with the min-h-15.5 of the row (15.5 × 4 px), so the two have to change
 * together.
 */
export function InventoryLineList({ lines, count }: InventoryLineListProps) {
  return (
    <OvVirtualList rows={lines} keyOf={idOf} rowHeight={62} className="h-full">
      {line => <InventoryCountRow line={line} count={count} />}
    </OvVirtualList>
  )
}

type RowProps = { line: InventoryLineView; count?: (line: InventoryLineView) => void }

/**
 * A row is drawn again only when line or count is another reference, so a line changed in place
 * would stay as it was on the screen.
 */
const InventoryCountRow = memo(function InventoryCountRow({ line, count }: RowProps) {
  // A difference of 0 or null gives no chip; for 2 the plus is put in front here.
  const { label, expectedQuantity, countedQuantity, difference } = line
  return (
    <button
      type="button"
      disabled={!count}
      onClick={() => count?.(line)}
      className="flex min-h-15.5 w-full items-center gap-3 border-b border-card px-4 py-2.5 text-left enabled:hover:bg-surface-hovered touch:min-h-17"
    >
      <CountBadge {...line} />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-semibold">{label}</span>
        <span className="block body-13 text-muted tabular-nums">
          Attendu: {formatQuantity(expectedQuantity)}
          {countedQuantity !== null && ` • Compté: ${formatQuantity(countedQuantity)}`}
        </span>
      </span>
      {difference ? (
        <OvChip
          label={`${difference > 0 ? '+' : ''}${formatQuantity(difference)}`}
          tone={difference > 0 ? 'ok' : 'err'}
          dot={false}
        />
      ) : null}
      {count && <Icon icon={ChevronRight} className="text-muted" />}
    </button>
  )
})

/**
 * Null means not counted yet and is tested first, because 0 is a count too: a warning if 5 were
 * expected, a tick if none were.
 */
function CountBadge({ countedQuantity, difference }: InventoryLineView) {
  const [icon, tone] =
    countedQuantity === null
      ? ([Package, 'neutral'] as const)
      : difference
        ? ([TriangleAlert, 'warn'] as const)
        : ([Check, 'ok'] as const)
  return <OvIconBadge icon={icon} hue="orange" tone={tone} size={36} />
}
