/*
 * Shows selects, a field with suggestions, text areas, a slider, progress bars and tabs. Sample
 * lists outside the component supply the choices, and its states hold what is chosen or typed. The
 * suggestions are worked out anew at each render from the typed text, so they need no state of
 * their own.
 */
import { FileText, List, Pill, Search, Truck, Users } from 'lucide-react'
import { useState } from 'react'
import { OvIconBadge } from '../OvIconBadge'
import { OvProgressBar } from '../OvProgressBar'
import { OvSelect } from '../OvSelect'
import { OvSlider } from '../OvSlider'
import { OvSuggestField } from '../OvSuggestField'
import { OvTabs } from '../OvTabs'
import { OvTextArea } from '../OvTextArea'
import { OvTextField } from '../OvTextField'
import { GalleryLabel, GalleryRow, GallerySection, nothing } from './GallerySection'

/**
 * Shared by two selects: one starts on the first unit, the other stays without a choice and shows
 * its error. The third entry can't be chosen and has no mark, so both kinds of line are seen in
 * one list.
 */
const units = [
  { value: 1, label: 'Boîte', detail: '3 200 FCFA', mark: <OvIconBadge icon={Pill} hue="cyan" size={28} /> },
  { value: 2, label: 'Plaquette de 10', detail: '1 100 FCFA', mark: <OvIconBadge icon={Pill} hue="teal" size={28} /> },
  { value: 3, label: 'Comprimé', detail: 'Rupture', disabled: true },
]

const medicines = ['Paracétamol 500 mg', 'Paracétamol 1 g', 'Amoxicilline 500 mg', 'Ibuprofène 400 mg']

/**
 * The value links a tab to the selected state and to the paragraph under the tabs, so values must
 * differ.
 */
const tabs = [
  { value: 'receptions', label: 'Réceptions', icon: Truck },
  { value: 'fournisseurs', label: 'Fournisseurs', icon: Users },
  { value: 'commandes', label: 'Commandes', icon: FileText },
]

export function GalleryLists() {
  // Has to be the value of an entry in units: 1 is "Boîte".
  const [unit, setUnit] = useState(1)
  const [medicine, setMedicine] = useState('')
  const [notes, setNotes] = useState('Deux fois par jour,\npendant le repas.')
  // Starts between the slider's ends, 40 and 72. It feeds the slider and its label, "56 px"; no
  // icon changes its size.
  const [size, setSize] = useState(56)
  const [tab, setTab] = useState('receptions')
  // An empty field suggests nothing: without the first test, all four names would match, since
  // every text includes the empty one. Case is ignored but accents count: "PARA" finds both
  // "Paracétamol" lines, "paracé" too, "parace" none. A picked name still matches itself and stays
  // among the suggestions.
  const found = medicines.filter(name => medicine && name.toLowerCase().includes(medicine.toLowerCase()))
  return (
    <GallerySection
      icon={List}
      title="Listes et réglages"
      subtitle="Le libellé monte sur le bord dès que le champ sert."
    >
      <div className="flex flex-wrap items-start gap-x-3.5 gap-y-5 pt-1">
        <OvSelect className="w-65" label="Unité de vente" options={units} value={unit} onChange={setUnit} />
        <OvSelect
          className="w-65"
          label="Fournisseur *"
          options={units}
          value={null}
          onChange={nothing}
          error="Choisissez un fournisseur"
        />
        <OvSelect className="w-65" label="Liste vide" options={[]} value={null} onChange={nothing} />
        <OvSuggestField
          className="w-65"
          label="Médicament"
          icon={Search}
          hint="Nom ou molécule"
          value={medicine}
          onChange={setMedicine}
          suggestions={found.map(name => ({ value: name, label: name }))}
          onPick={setMedicine}
          help="Essayez « para »"
        />
        <OvTextField className="w-65" label="Quantité" value="12" onChange={nothing} unit="boîtes" />
        <OvTextArea className="w-65" label="Posologie" value={notes} onChange={setNotes} />
        <OvTextArea className="w-65" label="Remarque" value="" onChange={nothing} />
      </div>

      <GalleryLabel>Curseur et avancement</GalleryLabel>
      <GalleryRow gap={24}>
        <OvSlider
          className="w-65"
          label="Taille des icônes"
          valueLabel={`${size} px`}
          min={40}
          max={72}
          step={1}
          value={size}
          onChange={setSize}
        />
        <OvProgressBar className="w-65" label="Envoi" value={0.4} />
        <OvProgressBar className="w-65" label="Recherche" />
      </GalleryRow>

      <GalleryLabel>Onglets</GalleryLabel>
      <OvTabs label="Achats" tabs={tabs} selected={tab} onChange={setTab}>
        <p className="p-4 text-secondary">{tabs.find(({ value }) => value === tab)?.label}</p>
      </OvTabs>
    </GallerySection>
  )
}
