/*
 * Draws the wide button that opens the sale page from MenuList; MenuRail has its own narrow form
 * of it.
 */
import clsx from 'clsx'
import { ShoppingBag } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { openFromMenu } from './openFromMenu'

/**
 * The parent decides on active. As the button is tinted either way, an inset ring marks the
 * current page without changing its size.
 */
export function NewSaleButton({ active }: { active: boolean }) {
  return (
    <button
      type="button"
      aria-current={active ? 'page' : undefined}
      onClick={() => openFromMenu('/pos')}
      className={clsx(
        'flex min-h-11 w-full shrink-0 items-center gap-2.5 rounded-[14px] bg-brand-tint pr-2 pl-1.5 text-left body-14 font-bold text-brand-ink hover:bg-brand-tint-pressed',
        active && 'ring-[1.5px] ring-brand-ink ring-inset',
      )}
    >
      <OvIconBadge icon={ShoppingBag} hue="officine" size={32} solid />
      <span className="min-w-0 truncate">Nouvelle vente</span>
    </button>
  )
}
