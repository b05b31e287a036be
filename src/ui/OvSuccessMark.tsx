/*
 * Draws nine coloured squares in a grid and a tick over their bottom right corner, moved by CSS
 * transitions alone, without state or timers.
 */
import clsx from 'clsx'
import { Check } from 'lucide-react'

const green = '#059669'
const pale = '#6ee7b7'
const fresh = '#34d399'
/**
 * Read three to a row. The delay grows with row plus column: index 5 is row 1, column 2, and waits
 * 72 * 3 = 216 ms. The last waits 288 ms, well before the tick's 495.
 */
const cells = [green, pale, fresh, pale, fresh, green, fresh, green, pale]

const pop =
  'transition-transform duration-315 ease-[cubic-bezier(0.175,0.885,0.32,1.275)] starting:scale-0 motion-reduce:transition-none'

/** The mark of a recorded sale: its squares pop up from one corner to the other, then the tick. */
export function OvSuccessMark() {
  return (
    <div aria-hidden className="relative size-20">
      <div className="absolute top-1 left-1 grid grid-cols-[repeat(3,20px)] gap-[5px]">
        {cells.map((background, index) => (
          <div
            key={index}
            className={clsx('size-5 rounded-[6px]', pop)}
            style={{ background, transitionDelay: `${72 * (Math.floor(index / 3) + (index % 3))}ms` }}
          />
        ))}
      </div>
      <div
        className={clsx(
          'absolute -right-1.5 -bottom-1.5 grid size-8 place-items-center rounded-full bg-surface shadow-raised delay-495',
          pop,
        )}
        style={{ color: green }}
      >
        <Check size={20} />
      </div>
    </div>
  )
}
