/*
 * Shows a few choices as cards in a grid and marks the selected one. The row doesn't hold the
 * selection: a press passes the card's value to onChange, and the mark moves once the parent hands
 * down a new selected value. The columns depend on the width of the row's own container, not on
 * that of the window.
 */
import clsx from 'clsx'
import { Check, type LucideIcon } from 'lucide-react'
import { useContext } from 'react'
import { Icon } from '../../ui/Icon'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { SettingsHueScope } from './SettingsHueScope'

export interface Choice<T> {
  value: T
  icon: LucideIcon
  title: string
  subtitle: string
}

interface Props<T> {
  choices: Choice<T>[]
  selected: T
  onChange: (value: T) => void
}

/**
 * The class names are written out whole because Tailwind finds them by searching the source text;
 * one put together from a number would get no styles. Below these widths the cards stand in one
 * column.
 */
const columns: Record<number, string> = { 2: '@min-[360px]:grid-cols-2', 3: '@min-[540px]:grid-cols-3' }

/** One choice among two or three, side by side where each has 180 pixels. */
export function SettingsChoiceRow<T extends string>({ choices, selected, onChange }: Props<T>) {
  return (
    <div className="@container m-3">
      <div className={clsx('grid gap-2.5', columns[choices.length])}>
        {choices.map(choice => (
          <SettingsChoiceCard
            key={choice.value}
            {...choice}
            selected={choice.value === selected}
            action={() => onChange(choice.value)}
          />
        ))}
      </div>
    </div>
  )
}

/**
 * The card needs no value, since the row has already bound it into action.
 */
type CardProps = Omit<Choice<string>, 'value'> & { selected: boolean; action: () => void }

function SettingsChoiceCard({ icon, title, subtitle, selected, action }: CardProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={action}
      className={clsx(
        'flex items-center gap-3 rounded-2xl border p-3 text-left',
        selected
          ? 'border-brand bg-surface shadow-raised ring-1 ring-brand'
          : 'border-control hover:border-control-hovered',
      )}
    >
      <OvIconBadge icon={icon} hue={useContext(SettingsHueScope)} size={36} solid={selected} />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-strong">{title}</span>
        <span className="body-12 block text-secondary">{subtitle}</span>
      </span>
      <span
        className={clsx(
          'flex size-5 shrink-0 items-center justify-center rounded-full',
          selected ? 'bg-brand text-white' : 'border-2 border-control',
        )}
      >
        {selected && <Icon icon={Check} size={13} />}
      </span>
    </button>
  )
}
