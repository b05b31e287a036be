import clsx from 'clsx'

/** The surface of every menu and list that opens over the page. */
export const popupClass =
  'max-h-(--available-height) max-w-(--available-width) overflow-y-auto overscroll-contain rounded-[14px] border border-card bg-surface p-1 text-[14px] font-medium text-strong shadow-menu outline-none'

/** One line of such a list. */
export const popupItemClass = clsx(
  'flex min-h-9 items-center gap-2.5 rounded-[10px] px-3 py-1.5 leading-[1.3] outline-none touch:min-h-11',
  'data-highlighted:bg-wash data-selected:bg-brand-tint data-selected:text-brand-ink data-disabled:text-disabled',
)
