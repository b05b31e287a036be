/*
 * Shows checkboxes, switches, radio buttons and option cards, some live and some fixed. The live
 * ones hand their new value to a state of this component and get it back at the next render. The
 * fixed ones are given a constant value and a handler that does nothing, so the value they receive
 * stays the same whatever is pressed.
 */
import { ToggleRight } from 'lucide-react'
import { useState } from 'react'
import { OvCheckbox } from '../OvCheckbox'
import { OvOptionCard } from '../OvOptionCard'
import { OvRadioGroup } from '../OvRadioGroup'
import { OvSwitch } from '../OvSwitch'
import { GallerySection, nothing } from './GallerySection'

/**
 * One boolean drives two cards, so exactly one of them is selected: with isWholesale false it is
 * "Détail", and a press on "Gros" turns both round. The third card gets neither a selection nor an
 * action.
 */
export function GalleryChoices() {
  const [printTicket, setPrintTicket] = useState(true)
  const [autoPrint, setAutoPrint] = useState(true)
  const [isWholesale, setWholesale] = useState(false)
  return (
    <GallerySection
      icon={ToggleRight}
      title="Cases, radios, interrupteurs"
      subtitle="L’interrupteur agit tout de suite ; la case attend un bouton de validation."
    >
      <div className="flex flex-wrap items-center gap-x-4.5 gap-y-1">
        <OvCheckbox label="Imprimer le ticket" checked={printTicket} onChange={setPrintTicket} />
        <OvCheckbox label="Non cochée" checked={false} onChange={nothing} />
        <OvCheckbox label="Désactivée" checked disabled onChange={nothing} />
        <OvSwitch label="Impression automatique" checked={autoPrint} onChange={setAutoPrint} />
        <OvSwitch label="Mode restaurant" checked={false} onChange={nothing} />
        <OvSwitch label="Verrouillé" checked disabled onChange={nothing} />
      </div>
      <OvRadioGroup
        label="Type de prix"
        options={[
          { value: 'detail', label: 'Détail' },
          { value: 'demi', label: 'Demi-gros' },
          { value: 'gros', label: 'Gros' },
        ]}
        selected="detail"
        onChange={nothing}
      />
      <div className="grid grid-cols-3 gap-3">
        <OvOptionCard selected={!isWholesale} action={() => setWholesale(false)}>
          Détail
        </OvOptionCard>
        <OvOptionCard selected={isWholesale} action={() => setWholesale(true)}>
          Gros
        </OvOptionCard>
        <OvOptionCard>Épuisé</OvOptionCard>
      </div>
    </GallerySection>
  )
}
