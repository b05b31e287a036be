/*
 * Shows what the present stock is worth, at cost and at sale price. The tab asks the host for the
 * figures, and the loading wrapper hands them to the view once they are there, with the time they
 * were read. The view works out the margin from the two totals, warns of products without a cost
 * and of negative stock, and passes the same stock on to two cards, one by category and one by
 * product.
 */
import { useQuery } from '@tanstack/react-query'
import { Banknote, CircleAlert, Layers, Package, Tag, TrendingUp, TriangleAlert } from 'lucide-react'
import { formatDateTime, formatMoney, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { OvCallout } from '../../ui/OvCallout'
import { OvLoaded } from '../../ui/OvLoaded'
import { marginText } from '../percentText'
import { marginPercent } from '../SalesReport'
import { potentialProfit, type StockValue } from '../StockValue'
import { lossColor, ReportAmountRow, ReportFigureRow, ReportKpiCard, ReportTwoColumns } from './ReportPieces'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

export function StockValueTab() {
  // With gcTime at 0 the result leaves the cache as soon as no component uses it. Coming back to
  // the tab thus calculates the value again, rather than first showing figures from an earlier
  // visit.
  const value = useQuery({
    queryKey: [['catalogue', 'categories', 'rights'], 'stockValue'],
    queryFn: () => host.reports.stockValue(),
    gcTime: 0,
  })
  return (
    <div className="mx-auto flex max-w-300 flex-col gap-4 p-3">
      <OvLoaded query={value} failure="Impossible de calculer la valeur du stock">
        {stock => <StockValueView stock={stock} readAt={new Date(value.dataUpdatedAt)} />}
      </OvLoaded>
    </div>
  )
}

/**
 * readAt is when the query last got its data, not when the view was drawn, so the date shown still
 * fits the figures after a new render.
 */
function StockValueView({ stock, readAt }: { stock: StockValue; readAt: Date }) {
  const { valueAtCost, valueAtSalePrice, productsInStock, productsMissingCost, negativeStockProducts } = stock
  // The value at sale price stands in for revenue: stock that cost 800 and would sell for 1000 has
  // a margin of 20 %. Where there is no margin, the profit card goes without its subtitle.
  const margin = marginPercent({ revenue: valueAtSalePrice, cost: valueAtCost })
  return (
    <>
      <p className="body-13 text-muted">Stock à ce jour ({formatDateTime(readAt)})</p>
      <ReportFigureRow>
        <ReportKpiCard
          icon={Banknote}
          hue="indigo"
          label="Valeur au prix d'achat"
          value={valueAtCost}
          subtitle={`argent immobilisé · ${productsInStock} article(s)`}
        />
        <ReportKpiCard
          icon={Tag}
          hue="officine"
          label="Valeur au prix de vente"
          value={valueAtSalePrice}
          subtitle="si tout le stock est vendu au prix normal"
        />
        <ReportKpiCard
          icon={TrendingUp}
          hue="violet"
          label="Bénéfice potentiel"
          value={potentialProfit(stock)}
          color={lossColor(potentialProfit(stock))}
          subtitle={margin === undefined ? undefined : `marge ${marginText(margin)}`}
        />
      </ReportFigureRow>
      {productsMissingCost > 0 && (
        <OvCallout
          tone="warn"
          icon={TriangleAlert}
          title={`${productsMissingCost} article(s) en stock sans prix d'achat : la valeur au prix d'achat est sous-estimée.`}
        />
      )}
      {negativeStockProducts > 0 && (
        <OvCallout
          tone="err"
          icon={CircleAlert}
          title={`${negativeStockProducts} article(s) en stock négatif (vendus sans entrée en stock) : faites un inventaire.`}
        />
      )}
      <ReportTwoColumns>
        <StockByCategory stock={stock} />
        <TopStock stock={stock} />
      </ReportTwoColumns>
    </>
  )
}

/**
 * The main amount is the value at cost; the value at sale price goes to the second line. Names
 * serve as keys, so a category must come only once in the list.
 */
const StockByCategory = ({ stock: { byCategory } }: { stock: StockValue }) => (
  <ReportSectionCard icon={Layers} hue="orange" title="Par catégorie">
    <div>
      {byCategory.length === 0 && <ReportNotice text="Aucun article en stock" />}
      {byCategory.map(({ category, productCount, valueAtCost, valueAtSalePrice }) => (
        <ReportAmountRow
          key={category}
          label={`${category} (${productCount})`}
          secondLine={`vente ${formatMoney(valueAtSalePrice)}`}
          amount={valueAtCost}
        />
      ))}
    </div>
  </ReportSectionCard>
)

/**
 * Products keep the order they come in. Keys are places in the list, so two products of the same
 * name don't clash.
 */
const TopStock = ({ stock: { topProducts } }: { stock: StockValue }) => (
  <ReportSectionCard icon={Package} hue="indigo" title="Articles qui immobilisent le plus">
    <div>
      {topProducts.length === 0 && <ReportNotice text="Aucun article en stock" />}
      {topProducts.map(({ name, quantity, valueAtCost }, index) => (
        <ReportAmountRow
          key={index}
          label={name}
          secondLine={`${formatQuantity(quantity)} en stock`}
          amount={valueAtCost}
        />
      ))}
    </div>
  </ReportSectionCard>
)
