/*
 * Shows the tiles for choosing a means of payment, and two empty states, one plain and one with a
 * button. The tiles come from a list, and one state holds the key of the chosen tile, so a press
 * on another releases the first. No payment is made.
 */
import { Banknote, CreditCard, ShoppingCart, Smartphone, Waves } from 'lucide-react'
import { useState } from 'react'
import { OvButton } from '../OvButton'
import { OvChoiceTile } from '../OvChoiceTile'
import { OvEmptyState } from '../OvEmptyState'
import { OvSectionCard } from '../OvSectionCard'
import { GalleryRow, GallerySection, nothing } from './GallerySection'

/**
 * The order counts: the shortcut text is the position plus one, so "cash" gets "Alt 1" and "card"
 * gets "Alt 4", and moving an entry renumbers the tiles. Fields other than key go straight to the
 * tile as props.
 */
const payments = [
  { key: 'cash', label: 'Espèces', icon: Banknote, iconGround: '#059669', iconColor: '#ffffff' },
  { key: 'om', label: 'Orange Money', icon: Smartphone, iconGround: '#ff6600', iconColor: '#2a1000' },
  { key: 'wave', label: 'Wave', icon: Waves, iconGround: '#1dc3ff', iconColor: '#03344a' },
  { key: 'card', label: 'Carte bancaire', icon: CreditCard, iconGround: '#475569', iconColor: '#ffffff' },
]

export function GalleryTill() {
  // Must be a key of payments, or no tile would be selected at first. The shortcuts are texts
  // here; this component sets the choice by a tile's action alone.
  const [payment, setPayment] = useState('cash')
  return (
    <GallerySection
      icon={ShoppingCart}
      title="Composants de caisse"
      subtitle="Carte de choix du mode de paiement, état vide."
    >
      <GalleryRow>
        {payments.map(({ key, ...tile }, index) => (
          <div key={key} className="w-37.5">
            <OvChoiceTile
              {...tile}
              hue="slate"
              shortcut={`Alt ${index + 1}`}
              selected={key === payment}
              action={() => setPayment(key)}
            />
          </div>
        ))}
      </GalleryRow>
      <div className="grid grid-cols-2 gap-3">
        <OvSectionCard spacing={16}>
          <OvEmptyState pattern="corner" title="Panier vide" text="Cliquez sur un produit ou scannez un code-barres." />
        </OvSectionCard>
        <OvSectionCard spacing={16}>
          <OvEmptyState
            pattern="centre"
            title="Aucun produit trouvé"
            text="Essayez un autre mot ou retirez un filtre."
            action={<OvButton label="Effacer les filtres" variant="secondary" size="small" action={nothing} />}
          />
        </OvSectionCard>
      </div>
    </GallerySection>
  )
}
