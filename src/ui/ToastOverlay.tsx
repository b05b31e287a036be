/*
 * Draws two queues of messages, toasts and snack bars, as one stack in a layer attached to the
 * body. The layer reads the queues, the insets and the open dialogs, and chooses from them whether
 * the stack stands at the top or at the foot. Each message then runs its own `useDeparture`, whose
 * callback takes it out of its queue.
 */
import clsx from 'clsx'
import { CircleCheckBig, Info, type LucideIcon, OctagonAlert, Sparkles, TriangleAlert, X } from 'lucide-react'
import { useMemo } from 'react'
import { createPortal } from 'react-dom'
import { Icon } from './Icon'
import { OvButton } from './OvButton'
import { OvGlassCard } from './OvGlassCard'
import { OvIconBadge } from './OvIconBadge'
import { OvIconButton } from './OvIconButton'
import { type SnackData, snackQueue } from './showAppSnack'
import { type ToastData, toastBottomInset, toastQueue, toastRightInset } from './showToast'
import { lastPress } from './spareSecondPress'
import { type OvTone, toneSolidColor } from './tokens'
import { useDeparture } from './useDeparture'
import { keyboardHeight } from './useKeyboardHeight'
import { openModals } from './useModal'

/**
 * A tone added to `OvTone` doesn't compile until it has an icon here.
 */
const icons: Record<OvTone, LucideIcon> = {
  ok: CircleCheckBig,
  warn: TriangleAlert,
  err: OctagonAlert,
  info: Info,
  brand: Sparkles,
  neutral: Info,
}

/** The layer of toasts and snack bars above everything else, dialogs included. */
export function ToastOverlay() {
  const toasts = toastQueue()
  const snacks = snackQueue()
  const inset = toastBottomInset()
  // Used only while no dialog is open. A 0 becomes undefined in the style, so that the margin set
  // by the class applies.
  const sideInset = toastRightInset()
  const hasModal = openModals(modals => modals.length > 0)
  const isShown = toasts.length + snacks.length > 0
  // Judged when the first message appears or an inset changes, and kept in between: a further
  // message or a later press doesn't make the stack jump from one end to the other.
  const isInTheWay = useMemo(() => isShown && hidesPressed(inset, sideInset), [isShown, inset, sideInset])
  const top = 'max(16px, env(safe-area-inset-top, 0px))'
  // An inset of 0 still leaves 24 px. The safe area and the on-screen keyboard overlap, so the
  // larger one is added, not both: a keyboard of 300 px gives 324.
  const bottom = `calc(${Math.max(inset, 24)}px + max(env(safe-area-inset-bottom, 0px), env(keyboard-inset-height, 0px)))`
  return createPortal(
    <div
      aria-live="polite"
      className="pointer-events-none fixed right-[max(16px,env(safe-area-inset-right))] left-[max(16px,env(safe-area-inset-left))] z-10 flex flex-col items-center"
      // The buttons of a dialog are at its foot.
      style={{ ...(hasModal || isInTheWay ? { top } : { bottom }), right: (!hasModal && sideInset) || undefined }}
    >
      {toasts.map(toast => (
        // What it offers belongs to the page below, and would lie over what is wanted of the dialog.
        <ToastCard key={toast.key} toast={toast} offers={!hasModal} />
      ))}
      {snacks.map(snack => (
        <SnackBar key={snack.key} snack={snack} />
      ))}
    </div>,
    document.body,
  )
}

/** Whether a message at the foot would lie over the button just pressed, or over one beside it, which may be next. */
function hidesPressed(inset: number, sideInset: number): boolean {
  const press = lastPress()
  if (!press || performance.now() - press.timeStamp > 2000) return false
  // The press has taken the keyboard away, and the page comes down with its button.
  const { top, height } = (press.target as Element).getBoundingClientRect()
  // A button that is gone or hidden by now has no height; the place of the press stands in for it.
  const pressedAt = height > 0 ? top + height / 2 : press.clientY
  // Measured upwards from the inset: in a window 800 high without a keyboard, an inset of 80 and a
  // press at 650 leave 70, which is within the 120 below.
  const aboveFoot = innerHeight - keyboardHeight() - inset - pressedAt
  // Sideways it counts from the middle of the width left beside the inset: 1000 wide with 200
  // taken puts that at 400, so presses between 100 and 700 are near enough.
  return aboveFoot > 0 && aboveFoot < 120 && Math.abs(press.clientX - (innerWidth - sideInset) / 2) < 300
}

function ToastCard({ toast, offers }: { toast: ToastData; offers: boolean }) {
  // Six seconds with an action, four without. The label alone decides, so a toast whose button is
  // held back by a dialog keeps its six.
  const { leaving, leave, holders } = useDeparture(toast.actionLabel ? 6 : 4, () =>
    toastQueue.setState(toasts => toasts.filter(other => other !== toast), true),
  )
  // The layer lets presses through; `pointer-events-auto` takes them back for the card, or its
  // buttons would be dead.
  return (
    <div className={clsx(moving, leaving ? departure : entrance, 'pointer-events-auto w-full max-w-105')} {...holders}>
      <OvGlassCard strong spacing={10} className="flex items-center gap-3">
        <OvIconBadge icon={icons[toast.tone]} hue="officine" tone={toast.tone} size={36} />
        <div className="min-w-0 flex-1 wrap-anywhere">
          <div className="body-13.5 font-semibold text-strong">{toast.message}</div>
          {toast.detail && <div className="body-12.5 text-secondary">{toast.detail}</div>}
        </div>
        {offers && toast.actionLabel && (
          <OvButton
            label={toast.actionLabel}
            variant="ghost"
            size="small"
            action={() => {
              // Not awaited: the toast begins to leave while the action may still be at work.
              toast.action?.()
              leave()
            }}
          />
        )}
        <OvIconButton icon={X} label="Fermer" compact action={leave} />
      </OvGlassCard>
    </div>
  )
}

/** Presses pass through it: it may lie over the button that is wanted next. */
function SnackBar({ snack }: { snack: SnackData }) {
  // Neither `leave` nor `holders` is taken, as the bar has no button and lets the pointer through.
  const { leaving } = useDeparture(snack.seconds, () =>
    snackQueue.setState(snacks => snacks.filter(other => other !== snack), true),
  )
  return (
    <div
      className={clsx(
        moving,
        leaving ? departure : entrance,
        'flex max-w-[min(500px,100%)] min-w-[min(360px,100%)] items-center gap-3 rounded-2xl border border-(--snack-border) px-4 py-3.5 body-14 font-medium wrap-anywhere whitespace-pre-line text-white shadow-menu',
      )}
      style={{ background: snack.tone === 'neutral' ? 'var(--snack)' : toneSolidColor(snack.tone) }}
    >
      {snack.icon && <Icon icon={snack.icon} size={20} />}
      <span className="min-w-0">{snack.message}</span>
    </div>
  )
}

/**
 * The order of the two properties counts: the timing functions below are matched to them by
 * position, linear for the opacity and the curve for the movement.
 */
const moving = 'mt-2 transition-[opacity,translate] duration-280'
const entrance =
  '[transition-timing-function:linear,cubic-bezier(0.175,0.885,0.32,1.275)] starting:translate-y-[30%] starting:opacity-0'
/** The entrance backwards. */
const departure =
  'translate-y-[30%] opacity-0 [transition-timing-function:linear,cubic-bezier(0.68,-0.275,0.825,0.115)]'
