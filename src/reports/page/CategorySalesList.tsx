/*
 * Lists this month's sales of the first six categories, each with its share of the whole and a bar
 * measured against the first. It relies on the categories arriving with the highest revenue first.
 */
import { Layers } from 'lucide-react'
import { hueForColorHex } from '../../catalog/hueForColorHex'
import { useCategories } from '../../catalog/page/useCatalogue'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { DashboardStats } from '../DashboardStats'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'
import { ShareBarRow } from './ShareBarRow'

export function CategorySalesList({ categories }: { categories: DashboardStats['categories'] }) {
  const known = useCategories()
  // More may have come back than was sold, early in the month.
  const total = categories.reduce((sum, { revenue }) => sum + Math.max(0, revenue), 0)
  // Sets the full bar: next to 300, a revenue of 100 fills a third.
  const most = categories[0]?.revenue ?? 0
  return (
    <ReportSectionCard icon={Layers} hue="orange" title="Ventes par catégorie (mois)">
      {categories.length === 0 && <ReportNotice text="Aucune vente ce mois-ci" />}
      {categories.slice(0, 6).map(({ label, revenue }) => (
        <ShareBarRow
          key={label}
          label={label}
          note={revenue > 0 ? `${roundHalfAway((revenue / total) * 100)}\u202f% des ventes` : undefined}
          amount={revenue}
          share={total > 0 ? revenue / most : 0}
          hue={hueForColorHex(known.find(({ name }) => name === label)?.color)}
        />
      ))}
    </ReportSectionCard>
  )
}
