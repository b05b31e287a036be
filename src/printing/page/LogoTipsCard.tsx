/*
 * Lists fixed advice on choosing a logo that prints well, one Tip for each entry of a constant
 * table; it holds no state and takes no props.
 */
import { Contrast, FileImage, Lightbulb, type LucideIcon, Printer, RectangleHorizontal, Shapes } from 'lucide-react'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { Tip } from './Tip'

/**
 * Order here is order on screen. The title also serves as the React key, so two entries must not
 * share one.
 */
const tips: [icon: LucideIcon, title: string, text: string][] = [
  [Contrast, 'Contraste élevé', 'Noir sur fond blanc pour meilleure impression'],
  [RectangleHorizontal, 'Format horizontal', 'Un logo large et peu haut est idéal'],
  [FileImage, 'Format PNG', 'Préférez PNG avec fond transparent ou blanc'],
  [Shapes, 'Simple', "Évitez les détails trop fins (mal rendus à l'impression)"],
  [Printer, 'Test', "Faites un test d'impression avant utilisation"],
]

export function LogoTipsCard() {
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Lightbulb} hue="slate" title="Conseils pour un bon logo" />
      {tips.map(([icon, title, text]) => (
        <Tip key={title} icon={icon} title={title} text={text} />
      ))}
    </OvSectionCard>
  )
}
