/*
 * A fixed card of setup advice that shows one Tip for each entry of the steps table. The ways to
 * connect a printer come first, then the width of the paper.
 */
import { Bluetooth, BookOpen, type LucideIcon, Network, Printer, Ruler } from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { Tip } from './Tip'

/**
 * Each entry is spread into Tip, so its fields must bear the names of Tip's props, and its title
 * must be unique as it is also the React key. The port in the first text is the one that
 * printerForm.ts falls back on: they must change together.
 */
const steps: { icon: LucideIcon; title: string; text: string }[] = [
  {
    icon: Network,
    title: 'Réseau (WiFi/Ethernet)',
    text: "Connectez l'imprimante au même réseau. Entrez l'IP et le port (9100 par défaut).",
  },
  {
    icon: Bluetooth,
    title: 'Bluetooth',
    text: "Appairez d'abord l'imprimante dans les paramètres système, puis scannez.",
  },
  {
    icon: Printer,
    title: 'USB ou imprimante partagée (Windows)',
    text: "Branchez l'imprimante et installez son pilote : elle apparaît dans la liste. Imprimante partagée par un autre PC\u00a0: collez son lien dans la fenêtre d'ajout.",
  },
  { icon: Ruler, title: 'Taille du papier', text: '58mm pour imprimantes portables, 80mm pour comptoir.' },
]

export function SetupGuideCard() {
  return (
    <OvSectionCard spacing={16} className="flex flex-col gap-3.5">
      <OvSectionHeading icon={BookOpen} hue="slate" title="Guide de configuration" />
      {steps.map(step => (
        <Tip key={step.title} {...step} />
      ))}
    </OvSectionCard>
  )
}
