/*
 * Loads the sales report for one period and lays it out from headline figures down to details by
 * article and category. SalesProfitTab owns the query and the state of the article list;
 * ReportView and the sections below it only read the loaded report. Totals come from the helpers
 * of SalesReport, so that the cards at the top and the step-by-step sum agree. Changing the period
 * changes the query key, which fetches another report.
 */
import { useQuery } from '@tanstack/react-query'
import {
  Calculator,
  CalendarDays,
  ChartColumn,
  Layers,
  Percent,
  Receipt,
  TrendingUp,
  TriangleAlert,
  Wallet,
} from 'lucide-react'
import { useState } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { decode } from '../../link/protocol'
import type { Topic } from '../../link/topics'
import { useRestaurantMode } from '../../restaurant/page/useRestaurantSettings'
import { OvCallout } from '../../ui/OvCallout'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { toneColorPair } from '../../ui/tokens'
import { marginText } from '../percentText'
import { periodSubtitle, type ReportPeriod, type ReportPreset, reportPeriodPresets } from '../reportPeriod'
import {
  byProfit,
  cancelledApart,
  collectedApart,
  marginPercent,
  netCost,
  netRevenue,
  netTrade,
  profitBeforeReturns,
  profitOf,
  type SalesReport,
} from '../SalesReport'
import { ChartLegendEntry } from './ChartLegendEntry'
import { DiningReportTab } from './DiningReportTab'
import { marginTone } from './marginTone'
import { type ProductListing, type ProductListingState, ProductProfits } from './ProductProfits'
import { ProfitByArticleTable } from './ProfitByArticleTable'
import { ProfitChart } from './ProfitChart'
import { lossColor, ReportAmountRow, ReportFigureRow, ReportKpiCard, ReportTwoColumns } from './ReportPieces'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

/**
 * First part of the report's query key, ahead of the dates.
 */
const shown: Topic[] = ['sales', 'returns', 'paymentMethods', 'categories', 'catalogue', 'rights']

interface SalesProfitTabProps {
  period: ReportPeriod
  /**
   * Also called for 'custom', where the period may end up unchanged because the user can leave the
   * picker without dates.
   */
  applyPreset: (preset: ReportPreset) => void
}

/**
 * The sort order and the unfolded state of the article list live here, above OvLoaded, so they
 * don't depend on the report's sections staying mounted while another period loads.
 */
export function SalesProfitTab({ period, applyPreset }: SalesProfitTabProps) {
  const { from, to } = period
  // Kept from one period to the next.
  const [listing, setListing] = useState<ProductListing>({ sortsByQuantity: false, showsAll: false })
  const isRestaurant = useRestaurantMode()
  // The dining section needs both restaurant mode and the right to view all sales; either one
  // alone shows nothing more.
  const seesAllSales = usePermissionSet().allows('sales.view_all')
  // The dates are hashed by their content, so equal dates in new objects still meet the same
  // entry. With gcTime 0 a report is dropped once nothing shows it, and returning to an earlier
  // period fetches it again.
  const report = useQuery({
    queryKey: [shown, 'report', from, to],
    // The host answers in packed form, which has to go through decode before use. The cast is a
    // promise to the compiler only; nothing checks the shape at run time.
    queryFn: async () => decode(await host.reports.packedReport({ from, to })) as SalesReport,
    gcTime: 0,
  })
  return (
    <div className="mx-auto flex max-w-300 flex-col gap-4 p-3">
      <div>
        <ReportPeriodChips selected={period.preset} choose={applyPreset} />
        <p className="mt-2 body-13 text-muted">{periodSubtitle(period)}</p>
      </div>
      <OvLoaded query={report} failure="Impossible de calculer le rapport">
        {report => (
          <>
            <ReportView report={report} products={{ listing, setListing }} />
            {isRestaurant && seesAllSales && <DiningReportTab period={period} />}
          </>
        )}
      </OvLoaded>
    </div>
  )
}

/**
 * One chip for each key of reportPeriodPresets, in the order in which they are declared there, so
 * a new preset shows up without a change here.
 */
const ReportPeriodChips = ({
  selected,
  choose,
}: {
  /**
   * Comes from the period in force and not from the last click: while the date picker is open, the
   * former chip stays selected.
   */
  selected: ReportPreset
  choose: (preset: ReportPreset) => void
}) => (
  <div className="flex flex-wrap gap-2">
    {(Object.keys(reportPeriodPresets) as ReportPreset[]).map(preset => (
      <OvFilterChip
        key={preset}
        data-testid={`report-period-${preset}`}
        label={reportPeriodPresets[preset]}
        icon={preset === 'custom' ? CalendarDays : undefined}
        selected={preset === selected}
        action={() => choose(preset)}
      />
    ))}
  </div>
)

/**
 * The net trade, after returns, feeds the profit and margin cards, while the turnover card shows
 * totalSales as reported. The daily chart has figures from before returns, and its subtitle says
 * so when there are any.
 */
function ReportView({ report, products }: { report: SalesReport; products: ProductListingState }) {
  const net = netTrade(report)
  // byDay leads to a chart only from two days on, since a single day would repeat the cards above.
  const { salesCount, totalSales, byDay, byCategory } = report
  // 1200 over 8 sales gives a basket of 150; without sales it is 0 and not NaN.
  const basket = formatMoney(salesCount > 0 ? totalSales / salesCount : 0)
  // Can be undefined, and the card then leaves its colour unset, as marginTone is only asked about
  // a real number.
  const margin = marginPercent(net)
  return (
    <>
      <ReportFigureRow>
        <ReportKpiCard
          icon={Receipt}
          hue="officine"
          label="Chiffre d'affaires"
          value={totalSales}
          subtitle={`${salesCount} vente(s) · panier moyen ${basket}`}
        />
        <ReportKpiCard
          icon={TrendingUp}
          hue="indigo"
          label="Bénéfice brut"
          value={profitOf(net)}
          color={lossColor(profitOf(net))}
          subtitle={`CA net ${formatMoney(net.revenue)} − coût ${formatMoney(net.cost)}`}
        />
        <ReportKpiCard
          icon={Percent}
          hue="violet"
          label="Marge"
          value={marginText(margin)}
          color={margin === undefined ? undefined : toneColorPair(marginTone(margin))}
          subtitle="bénéfice ÷ CA hors taxes"
        />
      </ReportFigureRow>
      <MissingCosts report={report} />
      <ReportTwoColumns>
        <ProfitSum report={report} />
        <Payments report={report} />
      </ReportTwoColumns>
      {byDay.length >= 2 && (
        <ReportSectionCard
          icon={ChartColumn}
          hue="officine"
          title="Chiffre d'affaires et bénéfice par jour"
          subtitle={report.returnedRevenue > 0 ? profitBeforeReturns : undefined}
          trailing={
            <div className="flex gap-3">
              <ChartLegendEntry hue="officine" label="CA hors taxes" />
              <ChartLegendEntry hue="indigo" label="Bénéfice brut" />
            </div>
          }
        >
          <ProfitChart days={byDay} />
        </ReportSectionCard>
      )}
      <ProductProfits lines={report.byProduct} {...products} />
      <ReportSectionCard icon={Layers} hue="orange" title="Bénéfice par catégorie">
        {byCategory.length === 0 && <ReportNotice text="Aucune vente sur cette période" />}
        {byCategory.length > 0 && <ProfitByArticleTable lines={byProfit(byCategory)} />}
      </ReportSectionCard>
    </>
  )
}

/**
 * Warns that the profit is too high when lines were sold without a purchase price, since their
 * revenue counts without a cost against it. Draws nothing when there are no such lines.
 */
function MissingCosts({ report }: { report: SalesReport }) {
  const { linesWithoutCost, revenueWithoutCost, productsWithoutCost } = report
  if (linesWithoutCost === 0) return null
  // Names six articles at most: with 8, the first six are followed by an ellipsis; with exactly 6
  // there is none.
  const names = productsWithoutCost.slice(0, 6).join(', ') + (productsWithoutCost.length > 6 ? '…' : '')
  return (
    <OvCallout
      tone="warn"
      icon={TriangleAlert}
      title={`Prix d'achat manquant : ${linesWithoutCost} ligne(s) vendue(s) (${formatMoney(revenueWithoutCost)} de CA)`}
      text={`Le bénéfice est surestimé d'autant. Renseignez le prix d'achat dans la fiche article ou par une réception. Articles\u00a0: ${names}`}
    />
  )
}

/**
 * Reads from top to bottom like a written sum, but the results come from netRevenue, netCost and
 * profitOf and aren't added up from the rows. A change in those helpers therefore calls for a look
 * at the rows and their labels. Rows for returns and returned tax appear only above 0; the muted
 * ones under the result are for information and don't enter it.
 */
function ProfitSum({ report }: { report: SalesReport }) {
  const { itemRevenue, returnedRevenue, returnsCount, returnedTax, discountsGranted, taxCollected } = report
  // Same calculation as in the profit card of ReportView, so both show one figure. It is coloured
  // as a loss when negative after rounding, and otherwise in the 'ok' tone.
  const profit = profitOf(netTrade(report))
  return (
    <ReportSectionCard icon={Calculator} hue="indigo" title="Calcul du bénéfice">
      <div>
        <ReportAmountRow label="CA hors taxes (remises déduites)" amount={itemRevenue} />
        {returnedRevenue > 0 && (
          <ReportAmountRow label={`− Retours (${returnsCount})`} amount={returnedRevenue} color="var(--error-text)" />
        )}
        <ReportAmountRow label="= CA net" amount={netRevenue(report)} strong />
        <ReportAmountRow label="− Coût d'achat des articles vendus" amount={netCost(report)} />
        <hr className="my-2 border-divider" />
        <ReportAmountRow
          label="= Bénéfice brut"
          amount={profit}
          strong
          color={lossColor(profit) ?? toneColorPair('ok')}
        />
        <ReportAmountRow label="Remises accordées" amount={discountsGranted} muted />
        <ReportAmountRow label="Taxes collectées" amount={taxCollected} muted />
        {returnedTax > 0 && <ReportAmountRow label="Taxes rendues (retours)" amount={returnedTax} muted />}
        {cancelledApart(report).map(cancelled => (
          <ReportAmountRow key={cancelled.label} {...cancelled} muted />
        ))}
      </div>
    </ReportSectionCard>
  )
}

/**
 * Lists what was collected by payment method, in the order of the Map, then the amounts kept apart
 * in muted lines. Credit still due stands under a rule because it hasn't been collected.
 */
function Payments({ report }: { report: SalesReport }) {
  // Counted together with the methods for the notice: one amount apart is enough to suppress it.
  // Credit due isn't counted, so the notice and the remaining credit can appear together.
  const apart = collectedApart(report)
  return (
    <ReportSectionCard icon={Wallet} hue="officine" title="Encaissements des ventes">
      <div>
        {report.paymentsByMethod.size + apart.length === 0 && <ReportNotice text="Aucun encaissement" />}
        {[...report.paymentsByMethod].map(([method, amount]) => (
          <ReportAmountRow key={method} label={method} amount={amount} />
        ))}
        {apart.map(paid => (
          <ReportAmountRow key={paid.label} {...paid} muted />
        ))}
        {report.creditDue > 0 && (
          <>
            <hr className="my-2 border-divider" />
            <ReportAmountRow
              label="Reste à encaisser (crédit)"
              amount={report.creditDue}
              color={toneColorPair('warn')}
            />
          </>
        )}
      </div>
    </ReportSectionCard>
  )
}
