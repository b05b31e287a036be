/*
 * Shows filter chips, a segmented control and status chips that can be tried out. Three
 * independent states hold what is chosen: one category, the low stock filter and one period. A
 * press sets its state, and the new render hands the choice back as selected. The status chips
 * below are fixed samples without an action.
 */
import { CupSoda, LayoutGrid, Leaf, ShoppingBasket, Tags, WifiOff } from 'lucide-react'
import { useState } from 'react'
import { OvChip } from '../OvChip'
import { OvFilterChip } from '../OvFilterChip'
import { OvSegmentedControl } from '../OvSegmentedControl'
import { GalleryRow, GallerySection } from './GallerySection'

/**
 * Without "as const", hue would widen to string and no longer fit a type that admits named hues
 * alone. The key is kept for React and for the choice; the other fields go to the chip as its
 * props. The counts are fixed figures: choosing a chip filters nothing.
 */
const categories = [
  { key: 'tous', label: 'Tous', hue: 'officine', count: 18, icon: LayoutGrid },
  { key: 'epi', label: 'Épicerie', hue: 'orange', count: 7, icon: ShoppingBasket },
  { key: 'boi', label: 'Boissons', hue: 'cyan', count: 3, icon: CupSoda },
  { key: 'fra', label: 'Produits frais', hue: 'lime', count: 4, icon: Leaf },
] as const

/**
 * Categories exclude one another, as one key is held: from "tous", a press on "epi" selects that
 * chip and releases the first, and a second press on it leaves it selected. The low stock chip
 * flips by itself, whatever the category.
 */
export function GalleryChips() {
  const [category, setCategory] = useState<string>('tous')
  const [lowStock, setLowStock] = useState(true)
  const [period, setPeriod] = useState('jour')
  return (
    <GallerySection
      icon={Tags}
      title="Puces, segments, pastilles"
      subtitle="Les pastilles disent toujours l’état avec un mot."
    >
      <GalleryRow>
        {categories.map(({ key, ...chip }) => (
          <OvFilterChip key={key} {...chip} selected={key === category} action={() => setCategory(key)} />
        ))}
        <OvFilterChip
          label="Stock bas"
          tone="warn"
          count={6}
          selected={lowStock}
          action={() => setLowStock(!lowStock)}
        />
      </GalleryRow>
      <div>
        <OvSegmentedControl
          label="Période"
          segments={[
            { value: 'jour', label: 'Aujourd’hui' },
            { value: 'semaine', label: '7 jours' },
            { value: 'mois', label: 'Mois' },
          ]}
          selected={period}
          onChange={setPeriod}
        />
      </div>
      <GalleryRow>
        <OvChip label="En stock · 38" tone="ok" />
        <OvChip label="Stock bas · 4" tone="warn" />
        <OvChip label="Rupture" tone="err" />
        <OvChip label="Payée" tone="ok" />
        <OvChip label="Partielle" tone="warn" />
        <OvChip label="Crédit" tone="info" />
        <OvChip label="Annulée" tone="err" />
        <OvChip label="Remboursée" tone="neutral" />
        <OvChip label="Boissons" tone="neutral" hue="cyan" />
        <OvChip label="Synchronisé" tone="ok" large pulse />
        <OvChip label="Hors ligne · 3 en attente" tone="warn" large icon={WifiOff} />
      </GalleryRow>
    </GallerySection>
  )
}
