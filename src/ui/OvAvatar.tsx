import clsx from 'clsx'
import { initials } from '../common/initials'

type Props = { name: string; size: number; selected?: boolean; disabled?: boolean; className?: string }

export function OvAvatar({ name, size, selected, disabled, className }: Props) {
  return (
    <span
      aria-hidden
      className={clsx(
        'inline-flex shrink-0 items-center justify-center rounded-[35%] leading-none font-extrabold',
        disabled
          ? 'bg-fill text-muted'
          : selected
            ? 'bg-(--hue-rose-solid) text-white shadow-[0_6px_16px_-6px_color-mix(in_srgb,var(--hue-rose-solid)_40%,transparent)]'
            : 'bg-(--hue-rose-tint) text-(--hue-rose-ink)',
        className,
      )}
      style={{ width: size, height: size, fontSize: size * 0.37 }}
    >
      {initials(name)}
    </span>
  )
}
