/*
 * Draws one menu entry as a button that navigates to its path. The entry's domain gives the hue
 * for both the icon and the active marker. The right end has room for one thing: the low-stock
 * count if there is one, otherwise the marker of the active row.
 */
import clsx from 'clsx'
import { go } from '../../ui/navigation'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { hueAccentColor, OvDomain } from '../../ui/tokens'
import type { MenuEntry } from './menuModel'

type Props = { entry: MenuEntry; active: boolean; count: number; className: string }

export function MenuItemRow({ entry, active, count, className }: Props) {
  // A count of 3 on the active row shows the badge and no marker; the row still stands out by its
  // background and its solid icon.
  const hue = OvDomain[entry.domain]
  return (
    <button
      type="button"
      aria-current={active ? 'page' : undefined}
      onClick={() => go(entry.path)}
      className={clsx(
        'mb-px flex w-full shrink-0 items-center gap-2.5 rounded-xl pr-2 pl-1.25 text-left body-13.5',
        active
          ? 'bg-[light-dark(#ffffff,#ffffff17)] font-semibold text-strong shadow-raised'
          : 'font-medium text-secondary hover:bg-wash hover:text-strong',
        className,
      )}
    >
      <OvIconBadge icon={entry.icon} hue={hue} size={27} solid={active} />
      <span className="min-w-0 flex-1 truncate">{entry.label}</span>
      {count > 0 ? (
        <OvCountBadge count={count} tone="warn" compact label={`${count} en stock bas`} />
      ) : (
        active && <ActiveItemMarker color={hueAccentColor(hue)} />
      )}
    </button>
  )
}

/**
 * Four squares, two by two, fading from the top left (1) to the bottom right (0.2). Screen readers
 * skip them, as aria-current already tells them the same. The index is the key because 0.5 occurs
 * twice.
 */
function ActiveItemMarker({ color }: { color: string }) {
  return (
    <span aria-hidden className="grid grid-cols-2 gap-0.5">
      {[1, 0.5, 0.5, 0.2].map((opacity, index) => (
        <span key={index} className="size-1 rounded-[1px]" style={{ background: color, opacity }} />
      ))}
    </span>
  )
}
