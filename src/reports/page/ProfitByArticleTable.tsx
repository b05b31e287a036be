/*
 * Draws report lines, either articles or categories, as a table of amounts with a margin chip. The
 * lines are cut into portions, each a tbody that watches its own place on screen and swaps its
 * rows for one empty row of the same height when it is far away. Column widths are worked out once
 * for the whole table from its largest amount, so they don't shift as portions come and go.
 */
import clsx from 'clsx'
import { TriangleAlert } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { formatMoney, formatQuantity } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import '../../ui/tooltip'
import { marginText } from '../percentText'
import { marginPercent, profitOf, type ReportLine } from '../SalesReport'
import { marginTone } from './marginTone'
import { lossColor } from './ReportPieces'

interface ProfitByArticleTableProps {
  lines: ReportLine[]
  /** For articles; without it the lines are categories. */
  showsQuantity?: boolean
}

/** A year's articles are thousands: only the portions near what is in view are drawn. */
const portion = 100
/**
 * Shared by the real rows and the placeholder: a full portion of 100 lines is replaced by 4100 px.
 * If rows grew taller than this, the page would jump while scrolling.
 */
const rowHeight = 41
/**
 * These titles also pick out the columns that get the amount width, and their number enters the
 * width calculation.
 */
const amounts = ['CA HT', 'Coût', 'Bénéfice']

export function ProfitByArticleTable({ lines, showsQuantity = false }: ProfitByArticleTableProps) {
  // The order must match the cells of ProfitRow, which are written out by hand.
  const figures = [...(showsQuantity ? ['Qté'] : []), ...amounts, 'Marge']
  const widths = figureWidths(lines, figures.length)
  // Start index of each portion: 250 lines give 0, 100 and 200. An empty list gives no portion at
  // all.
  const places = Array.from({ length: Math.ceil(lines.length / portion) }, (_, index) => index * portion)
  return (
    <div className="@container overflow-x-auto">
      <table className="w-full table-fixed body-13 tabular-nums" style={{ minWidth: widths.table }}>
        <thead>
          <tr className="h-9 bg-fill body-12 text-secondary">
            <th className="rounded-l-[10px] px-3 text-left font-semibold">{showsQuantity ? 'Article' : 'Catégorie'}</th>
            {figures.map(title => (
              <th
                key={title}
                className="px-2 text-right font-semibold last:rounded-r-[10px]"
                style={{ width: amounts.includes(title) ? widths.amount : widths.other }}
              >
                {title}
              </th>
            ))}
          </tr>
        </thead>
        {places.map(place => (
          <LinesPortion
            key={place}
            lines={lines.slice(place, place + portion)}
            showsQuantity={showsQuantity}
            isFirst={place === 0}
          />
        ))}
      </table>
    </div>
  )
}

/** All figures have the same width, until an amount needs more: the quantity and the margin give it, then the name. */
function figureWidths(lines: ReportLine[], count: number) {
  // Starting from 0 lets an empty list through. Revenue is taken without its sign, so that a large
  // negative amount also claims its room.
  const largest = lines.reduce((most, { revenue, cost }) => Math.max(most, Math.abs(revenue), cost), 0)
  // Estimated from the length of the text: 12 characters need 12 * 7.4 + 16 = 104.8 px.
  const needed = formatMoney(largest).length * 7.4 + 16
  // The name column weighs 3 and each figure 1.4. With five figures that is 140 / 10 = 14 % of the
  // container for each, 70 % together, which leaves 30 % for the name.
  const share = 140 / (3 + 1.4 * count)
  const amount = `max(${share}cqw, ${needed}px)`
  // What the three amounts leave of the figures' common share is split between the margin and, if
  // shown, the quantity, but neither falls under 76 px. Past that floor it is the name that
  // shrinks.
  const other = `max(76px, (${share * count}cqw - ${amounts.length} * ${amount}) / ${count - amounts.length})`
  return { amount, other, table: Math.max(620, amounts.length * needed + 320) }
}

/**
 * The first portion starts with its rows drawn, so the top of the table is there at once; the
 * others start as placeholders until the observer reports them near.
 */
function LinesPortion({ lines, showsQuantity, isFirst }: Required<ProfitByArticleTableProps> & { isFirst: boolean }) {
  const [isNear, setNear] = useState(isFirst)
  const body = useRef<HTMLTableSectionElement>(null)
  // The effect can run just once because the same tbody stays mounted whether it holds rows or the
  // placeholder. The margin of 800 px has rows drawn before they scroll into view.
  useEffect(() => {
    const watch = ([place]: IntersectionObserverEntry[]) => setNear(place!.isIntersecting)
    const observer = new IntersectionObserver(watch, { scrollMargin: '800px' })
    observer.observe(body.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <tbody ref={body} className="border-divider not-last:border-b">
      {isNear ? (
        lines.map((line, place) => <ProfitRow key={place} line={line} showsQuantity={showsQuantity} />)
      ) : (
        <tr style={{ height: lines.length * rowHeight }} />
      )}
    </tbody>
  )
}

function ProfitRow({ line, showsQuantity }: { line: ReportLine; showsQuantity: boolean }) {
  const { label, quantity, revenue, cost, revenueWithoutCost } = line
  const isWithoutCost = revenueWithoutCost > 0
  const margin = marginPercent(line)
  // A missing purchase price outranks the margin: the chip then warns however good the percentage
  // looks, because the profit is overstated. An undefined margin gets the neutral tone.
  const tone = isWithoutCost ? 'warn' : margin === undefined ? 'neutral' : marginTone(margin)
  const cell = 'px-2 text-right whitespace-nowrap'
  return (
    <tr className="border-divider not-last:border-b" style={{ height: rowHeight }}>
      <td className="px-3">
        <span className="flex items-center gap-1.5">
          <span data-tooltip={label} className="min-w-0 truncate font-medium">
            {label}
          </span>
          {isWithoutCost && (
            <span data-tooltip="Vendu sans prix d'achat : bénéfice surestimé" className="text-warn-ink">
              <Icon icon={TriangleAlert} size={14} />
            </span>
          )}
        </span>
      </td>
      {showsQuantity && <td className={cell}>{formatQuantity(quantity)}</td>}
      <td className={cell}>{formatMoney(revenue)}</td>
      <td className={cell}>{formatMoney(cost)}</td>
      <td className={clsx(cell, 'font-bold')} style={{ color: lossColor(profitOf(line)) }}>
        {formatMoney(profitOf(line))}
      </td>
      <td className={cell}>
        <OvChip label={marginText(margin)} tone={tone} dot={false} />
      </td>
    </tr>
  )
}
