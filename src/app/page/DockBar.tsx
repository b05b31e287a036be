/*
 * Draws the dock of pages the user is offered, with the sign-out button at its end. The bar holds
 * the pointer's place and derives a scale for each icon from it, while the icon size comes from
 * the preferences and the window's width. The buttons draw what they are given and open their
 * page; the animations run straight on the elements, outside React's state, and are left out for
 * those who prefer reduced motion.
 */
import clsx from 'clsx'
import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { isRouteActive } from '../../common/isRouteActive'
import { useNavPrefs } from '../../settings/page/appearance'
import { hapticLightImpact } from '../../ui/hapticLightImpact'
import { Icon } from '../../ui/Icon'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { hueAccentColor, paletteColor, toneColor } from '../../ui/tokens'
import { useBottomInset } from '../../ui/useBottomInset'
import { dockHeight, dockItemLift, dockItemScale } from '../dockGeometry'
import { confirmSignOut } from './confirmSignOut'
import { type DockItem, dockItems } from './dockItems'
import { hueForRoute, useIsOffered } from './menuModel'
import { openFromMenu } from './openFromMenu'
import { useLowStockCount } from './useLowStockCount'

/** The destinations as a row of icons floating at the foot of the page, which grow under the pointer. */
export function DockBar({ location }: { location: string }) {
  const isOffered = useIsOffered()
  const lowStockCount = useLowStockCount()
  const items = dockItems.filter(({ path }) => isOffered(path))
  const { dockIconSize, dockMagnification } = useNavPrefs()
  // The one more is the sign-out button, which needs room as well.
  const iconSize = Math.min(dockIconSize, useRoomPerItem(items.length + 1))
  // Measured from the left edge of the row of icons, not of the window. Undefined while no pointer
  // is over the row.
  const [pointerX, setPointerX] = useState<number>()
  useBottomInset(dockHeight(iconSize, dockMagnification))
  const bar = useRef<HTMLElement>(null)
  // Runs once, when the dock appears. Effects run after the refs are set, so the element is there.
  useEffect(() => arrive(bar.current as HTMLElement), [])

  return (
    <nav ref={bar} aria-label="Menu" className="absolute inset-x-0 bottom-3 mx-auto w-max">
      <OvGlassCard strong spacing={0}>
        <div className="flex items-end px-2 py-1.5">
          <div
            className="flex"
            role="toolbar"
            aria-label="Pages"
            onKeyDown={moveWithArrows}
            onPointerMove={event => setPointerX(event.clientX - event.currentTarget.getBoundingClientRect().left)}
            onPointerLeave={() => setPointerX(undefined)}
          >
            {items.map((item, index) => (
              <DockButton
                key={item.path}
                item={item}
                active={isRouteActive(location, item.path)}
                count={lowStockCount(item.path)}
                iconSize={iconSize}
                scale={dockItemScale(index, pointerX, iconSize, dockMagnification)}
              />
            ))}
          </div>
          <div className="mx-1.5 w-px self-center bg-divider" style={{ height: iconSize / 2 }} />
          <SignOutButton size={iconSize * 0.85} />
        </div>
      </OvGlassCard>
    </nav>
  )
}

interface DockButtonProps {
  item: DockItem
  active: boolean
  count: number
  iconSize: number
  /**
   * Applied as a transform, which takes no part in the layout: a growing icon doesn't push its
   * neighbours aside.
   */
  scale: number
}

function DockButton({ item: { path, label, icon }, active, count, iconSize, scale }: DockButtonProps) {
  const hue = hueForRoute(path)
  const solid = hueAccentColor(hue)
  // `/pos` is coloured as if active on every page. The dot below and `aria-current` still follow
  // `active` alone.
  const highlighted = active || path === '/pos'
  return (
    <button
      type="button"
      aria-label={label}
      aria-current={active ? 'page' : undefined}
      onClick={event => {
        // Moves the button itself, while the magnification transforms the span inside it, so
        // neither overrides the other.
        hop(event.currentTarget)
        hapticLightImpact()
        openFromMenu(path)
      }}
      className="group relative mx-0.5 flex flex-col items-center gap-0.75 rounded-lg hover:z-1"
      style={{ color: paletteColor(hue) }}
    >
      <span
        className="relative"
        style={{ transform: `translateY(${-dockItemLift(scale, iconSize)}px) scale(${scale})` }}
      >
        <span
          className={clsx(
            'flex items-center justify-center rounded-[31%] border-[1.5px] border-transparent transition-[background,border-color,box-shadow] duration-200',
            highlighted ? 'text-white' : 'group-hover:border-current',
          )}
          style={{
            width: iconSize,
            height: iconSize,
            background: highlighted ? solid : toneColor(hue),
            boxShadow: highlighted ? `0 6px 14px -6px color-mix(in srgb, ${solid} 45%, transparent)` : undefined,
          }}
        >
          <Icon icon={icon} size={iconSize / 2} />
        </span>
        {count > 0 && (
          <span className="absolute -top-1.25 -right-1.25 h-4.5 min-w-4.5 rounded-full border-[1.5px] border-surface bg-[light-dark(#b45309,#f59e0b)] px-1.25 body-10.5 leading-[15px] font-bold text-white tabular-nums">
            {count}
          </span>
        )}
        <DockTooltip>{label}</DockTooltip>
      </span>
      <span
        className={clsx('h-1 rounded-full transition-[width] duration-200', active ? 'w-1' : 'w-0')}
        style={{ background: solid }}
      />
    </button>
  )
}

function SignOutButton({ size }: { size: number }) {
  // A name made of spaces becomes empty, which is why the fallbacks below use `||` and not `??`.
  const name = useAuth(auth => auth.user?.name.trim())
  const roleName = useAuth(auth => auth.role?.name)
  return (
    <button
      type="button"
      aria-label={`${name ?? ''} : se déconnecter`}
      onClick={confirmSignOut}
      className="group relative mb-1.75 rounded-[35%]"
    >
      <OvAvatar
        name={name || 'U'}
        size={size}
        className="border-[1.5px] border-transparent transition-[border-color] duration-200 group-hover:border-(--hue-rose-ink)"
      />
      <DockTooltip>
        {name || 'Utilisateur'}
        {roleName && <span className="block text-[11px] opacity-70">{roleName}</span>}
        <span className="block text-[10.5px] opacity-60">Cliquer pour se déconnecter</span>
      </DockTooltip>
    </button>
  )
}

/** Names what it stands in while a pointer rests there. At the ends of the dock it stays within the window. */
function DockTooltip({ children }: { children: ReactNode }) {
  const { dockShowLabels } = useNavPrefs()
  // Nothing is lost to a screen reader: the tooltip is hidden from it, and the buttons have labels
  // of their own.
  if (!dockShowLabels) return null
  return (
    <span
      aria-hidden
      className="pointer-events-none invisible absolute bottom-[calc(100%+6px)] left-1/2 w-max -translate-x-1/2 group-first:left-0 group-first:translate-x-0 group-last:right-0 group-last:left-auto group-last:translate-x-0 rounded-[9px] bg-strong px-2.5 py-1.5 text-center body-12 font-semibold text-(--tooltip-text) shadow-raised group-hover:visible group-hover:delay-120 group-hover:transition-[visibility]"
    >
      {children}
    </span>
  )
}

/** The dock never grows wider than the window: its icons shrink first. */
function useRoomPerItem(count: number): number {
  const width = useSyncExternalStore(followWindow, () => innerWidth)
  // In a window 800 wide, 9 pages and the sign-out button give 740 / 10 - 4 = 70 for each icon; at
  // 500 wide it is 40. The caller takes the smaller of this and the preferred size.
  return (width - 60) / count - 4
}

/**
 * Kept outside the hook: a new function at each render would make `useSyncExternalStore` subscribe
 * again each time.
 */
function followWindow(changed: () => void) {
  window.addEventListener('resize', changed)
  return () => window.removeEventListener('resize', changed)
}

/**
 * Asked anew before each animation, so a change of the system's setting counts without a reload.
 */
const prefersStillness = () => matchMedia('(prefers-reduced-motion: reduce)').matches

function arrive(bar: HTMLElement): void {
  if (prefersStillness()) return
  // The slide and the fade are separate because the easing overshoots, which suits a movement but
  // not an opacity. The bar is centred by its margins, so animating `translate` doesn't shift it
  // sideways.
  bar.animate({ translate: ['0 80px', '0 0'] }, { duration: 800, easing: elasticOut })
  bar.animate({ opacity: [0, 1] }, 800)
}

function hop(button: HTMLElement): void {
  if (!prefersStillness()) button.animate({ translate: ['0 0', '0 -20px', '0 0'] }, { duration: 500, easing: 'ease' })
}

/**
 * Samples a damped wave at 51 points, 0.02 apart. At progress 0.2 it gives 1 + 0.25 × 1 = 1.25, so
 * the bar, coming from 80px below, stands 20px above its place; at 0.4 it gives 0.9375, 5px below.
 * Each swing is smaller than the last.
 */
const elasticSteps = Array.from({ length: 51 }, (_, index) => {
  const progress = index / 50
  return 1 + 2 ** (-10 * progress) * Math.sin(((progress - 0.1) * 2 * Math.PI) / 0.4)
})
/**
 * The wave ends at about 1.001, not 1, so both ends are replaced by exact values and the bar comes
 * to rest without a jump. `linear()` spaces the points evenly over the duration.
 */
const elasticOut = `linear(${[0, ...elasticSteps.slice(1, -1), 1].join()})`
