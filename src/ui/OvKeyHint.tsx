import clsx from 'clsx'

/** The key that does the same as the control it stands on. Takes no room in touch density. */
export function OvKeyHint({ text, onDark }: { text: string; onDark?: boolean }) {
  return (
    <kbd
      aria-hidden
      className={clsx(
        'shrink-0 rounded-[6px] border border-b-2 px-1.5 pt-[3px] pb-[2px] font-mono text-[11px] leading-none font-medium touch:hidden',
        onDark
          ? 'border-white/22 bg-black/18 text-white'
          : 'border-[light-dark(#cbd8d1,#355045)] bg-fill text-secondary',
      )}
    >
      {text}
    </kbd>
  )
}
