/*
 * Lists the month's best-selling products with their rank and the quantity sold. The order is that
 * of the list given: nothing is sorted here, so the ranks are right only if the products come with
 * the most sold first.
 */
import { Trophy } from 'lucide-react'
import { formatQuantity } from '../../common/format'
import type { DashboardStats } from '../DashboardStats'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

export const TopProductsList = ({ products }: { products: DashboardStats['topProducts'] }) => (
  <ReportSectionCard icon={Trophy} hue="orange" title="Articles les plus vendus (mois)">
    {products.length === 0 && <ReportNotice text="Aucune vente ce mois-ci" />}
    <div className="divide-y divide-divider">
      {products.map(({ label, quantity }, index) => (
        <div key={index} className="flex items-center gap-3 py-2.25">
          <Rank place={index + 1} />
          <span className="min-w-0 flex-1 truncate body-13 font-semibold">{label}</span>
          <span className="body-13 font-bold tabular-nums">{formatQuantity(quantity)} vendu(s)</span>
        </div>
      ))}
    </div>
  </ReportSectionCard>
)

/**
 * Places count from 1. The first three get the highlighted badge, and from 4 on it is grey.
 */
const Rank = ({ place }: { place: number }) => (
  <span
    className={`flex size-7 items-center justify-center rounded-[9px] body-13 font-bold ${place <= 3 ? 'bg-ok-tint text-ok-ink' : 'bg-fill text-secondary'}`}
  >
    {place}
  </span>
)
