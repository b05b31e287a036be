/*
 * Draws a named amount above a thin bar that shows what part of a whole it is. The row lays out
 * the label, an optional note and the formatted amount, then hands share and hue to the bar, which
 * can also be used by itself.
 */
import { formatMoney } from '../../common/format'
import { hueAccentColor, type OvHue } from '../../ui/tokens'

interface ShareBarRowProps {
  label: string
  note?: string
  amount: number
  /** Of the whole bar: 0 to 1. */
  share: number
  hue: OvHue
}

export const ShareBarRow = ({ label, note, amount, share, hue }: ShareBarRowProps) => (
  <div>
    <div className="mb-1.5 flex items-baseline gap-3 body-13">
      <span className="flex min-w-0 flex-1 text-muted">
        <span className="truncate font-semibold text-strong">{label}</span>
        {note && <span className="shrink-0">{`\u00a0 · \u00a0${note}`}</span>}
      </span>
      <span className="font-semibold tabular-nums">{formatMoney(amount)}</span>
    </div>
    <ShareBar share={share} hue={hue} />
  </div>
)

/**
 * The share is held between 0 and 1, so 1.4 fills the bar and -0.2 leaves it empty.
 */
export const ShareBar = ({ share, hue }: { share: number; hue: OvHue }) => (
  <span className="block h-2 overflow-hidden rounded-full bg-fill">
    <span
      className="block h-full rounded-full"
      style={{ width: `${Math.min(1, Math.max(0, share)) * 100}%`, background: hueAccentColor(hue) }}
    />
  </span>
)
