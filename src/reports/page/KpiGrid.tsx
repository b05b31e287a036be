/*
 * Turns one DashboardStats object into four headline tiles: today's sales, then profit or average
 * basket, the month's sales, and open credit. KpiGrid does the arithmetic and picks the texts;
 * KpiTile gives each result the same layout of icon, amount, optional change, subtitle and footer.
 * The first three footers are sparklines, while the credit tile has a share bar and is the only
 * one that leads to another page. No state is held here, so what is drawn follows from the props
 * alone.
 */
import {
  CalendarDays,
  CreditCard,
  type LucideIcon,
  Receipt,
  ShoppingBasket,
  TrendingDown,
  TrendingUp,
} from 'lucide-react'
import type { ReactNode } from 'react'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import { Icon } from '../../ui/Icon'
import { go } from '../../ui/navigation'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvScaleToFit } from '../../ui/OvScaleToFit'
import { SparklinePainter } from '../../ui/SparklinePainter'
import { hueAccentColor, type OvHue, toneColor } from '../../ui/tokens'
import '../../ui/tooltip'
import type { DashboardStats } from '../DashboardStats'
import { percentDigits } from '../percentText'
import { lossColor } from './ReportPieces'
import { ShareBar } from './ShareBarRow'

/** Narrow, so that a figure and its sign stay together. */
const percentSign = '\u202f%'

/**
 * Without seesProfit, the second tile shows the average basket instead of the profit, and the
 * month's subtitle counts sales instead of naming a profit. Any new profit figure needs the same
 * switch, in the tile as well as in its sparkline.
 */
export function KpiGrid({ stats, seesProfit }: { stats: DashboardStats; seesProfit: boolean }) {
  const { today, yesterdaySameHour, month, monthDays, lastSevenDays, creditOutstanding, creditOverdue } = stats
  // A missing profit is drawn as 0, whereas a missing margin stays undefined, so that the next
  // line can show a dash and not a false 0 %.
  const { profit = 0, marginPercent } = today
  const margin = marginPercent === undefined ? '—' : `${percentDigits(marginPercent)}${percentSign}`
  // Sales of 150 against 120 at the same hour yesterday give (1.25 - 1) * 100 = 25. With 0
  // yesterday the division yields Infinity or NaN, so the tile receives this value only when
  // yesterday's figure is above 0.
  const change = (today.totalSales / yesterdaySameHour - 1) * 100
  return (
    <div className="grid gap-3 @min-[560px]:grid-cols-2 @min-[1000px]:grid-cols-4">
      <KpiTile
        icon={Receipt}
        hue="officine"
        title="Ventes aujourd'hui"
        amount={today.totalSales}
        change={yesterdaySameHour > 0 ? change : undefined}
        subtitle={`${today.salesCount} vente(s)`}
        footer={<KpiSparkline hue="officine" values={lastSevenDays.map(({ salesTotal }) => salesTotal)} />}
      />
      {seesProfit ? (
        <KpiTile
          icon={TrendingUp}
          hue="indigo"
          title="Bénéfice aujourd'hui"
          amount={profit}
          subtitle={`Marge ${margin}`}
          footer={<KpiSparkline hue="indigo" values={lastSevenDays.map(({ profit = 0 }) => profit)} />}
        />
      ) : (
        <KpiTile
          icon={ShoppingBasket}
          hue="indigo"
          title="Panier moyen"
          amount={averageBasket(today.totalSales, today.salesCount)}
          subtitle="aujourd'hui"
          footer={
            <KpiSparkline
              hue="indigo"
              values={lastSevenDays.map(({ salesTotal, salesCount }) => averageBasket(salesTotal, salesCount))}
            />
          }
        />
      )}
      <KpiTile
        icon={CalendarDays}
        hue="officine"
        title="Ventes du mois"
        amount={month.totalSales}
        subtitle={seesProfit ? `Bénéfice : ${formatMoney(month.profit ?? 0)}` : `${month.salesCount} vente(s)`}
        footer={<KpiSparkline hue="officine" values={monthDays.map(({ salesTotal }) => salesTotal)} />}
      />
      <KpiTile
        icon={CreditCard}
        hue="rose"
        title="Crédits en cours"
        amount={creditOutstanding}
        subtitle={creditOverdue > 0 ? <OverdueAmount amount={creditOverdue} /> : 'aucun crédit échu'}
        footer={<OverdueShareBar outstanding={creditOutstanding} overdue={creditOverdue} />}
        action={() => go('/credits')}
      />
    </div>
  )
}

/**
 * A day without sales counts as 0, so that no NaN reaches the tile or the points of its sparkline.
 * A total of 900 over 6 sales gives 150.
 */
const averageBasket = (total: number, count: number) => (count > 0 ? total / count : 0)

interface KpiTileProps {
  icon: LucideIcon
  hue: OvHue
  title: string
  amount: number
  /** In percent, against yesterday. */
  change?: number
  subtitle: ReactNode
  /**
   * Sits in a box of fixed height, which keeps the tiles alike whether they hold a sparkline or a
   * text with a bar.
   */
  footer: ReactNode
  action?: () => void
}

/**
 * The presence of an action decides what the tile is: with one, the whole tile is a single button;
 * without, a plain div that has no hover colour. The wrappers inside are spans because HTML allows
 * only phrasing content within a button.
 */
function KpiTile({ icon, hue, title, amount, change, subtitle, footer, action }: KpiTileProps) {
  const Tile = action ? 'button' : 'div'
  return (
    <Tile
      {...(action && { type: 'button', onClick: action })}
      className="flex min-w-0 flex-col rounded-card border border-card bg-surface p-4 text-left [button]:hover:bg-surface-hovered"
    >
      <span className="flex items-center gap-2.5">
        <OvIconBadge icon={icon} hue={hue} size={32} />
        <span className="min-w-0 truncate body-12.5 font-semibold text-muted">{title}</span>
      </span>
      <span className="mt-3 mb-1.5 block">
        <OvScaleToFit>
          <OvMoneyText amount={amount} size={24} className="touch:[--size:22]!" color={lossColor(amount)} />
        </OvScaleToFit>
      </span>
      <span className="flex items-center gap-2 body-12 text-muted">
        {change !== undefined && <Change percent={change} />}
        <span className="min-w-0 truncate">{subtitle}</span>
      </span>
      <span className="mt-3 block h-7.5">{footer}</span>
    </Tile>
  )
}

/**
 * The direction is read from the unrounded percentage, and exactly 0 counts as a rise. Only the
 * plus is written by hand, since a negative number brings its own sign.
 */
function Change({ percent }: { percent: number }) {
  const hasRisen = percent >= 0
  return (
    <span
      data-tooltip="Par rapport à hier à la même heure"
      className={`flex shrink-0 items-center gap-1 font-semibold ${hasRisen ? 'text-ok-ink' : 'text-err-ink'}`}
    >
      <Icon icon={hasRisen ? TrendingUp : TrendingDown} size={14} />
      {hasRisen && '+'}
      {roundHalfAway(percent)}
      {percentSign}
    </span>
  )
}

const KpiSparkline = ({ hue, values }: { hue: OvHue; values: number[] }) => (
  <SparklinePainter values={values} lineColor={hueAccentColor(hue)} fillColor={toneColor(hue)} />
)

const OverdueAmount = ({ amount }: { amount: number }) => (
  <>
    dont <strong className="font-bold text-warn-ink">{formatMoney(amount)} échus</strong>
  </>
)

/**
 * The share runs as a fraction for the bar and as a percentage for the text: 300 overdue of 1200
 * gives 0.25 and 25 %. With nothing outstanding it is 0, which avoids a division by zero, and the
 * text says that there is no credit.
 */
function OverdueShareBar({ outstanding, overdue }: { outstanding: number; overdue: number }) {
  const share = outstanding > 0 ? overdue / outstanding : 0
  return (
    <>
      <span className="mb-1 block body-11.5 text-muted">
        {outstanding > 0 ? `${roundHalfAway(share * 100)}${percentSign} échus` : 'Aucun crédit'}
      </span>
      <ShareBar share={share} hue="amber" />
    </>
  )
}
