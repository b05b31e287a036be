/*
 * Shows callouts, the three card surfaces and a notification. The cards lie over coloured squares,
 * so that what a surface lets through can be seen and compared. The notification is the one thing
 * that happens here: it is raised by the last button, and its own action does nothing.
 */
import { Bell, Download, Layers, WifiOff } from 'lucide-react'
import { ambientColors } from '../OvAmbientBackground'
import { OvButton } from '../OvButton'
import { OvCallout } from '../OvCallout'
import { OvGlassCard } from '../OvGlassCard'
import { OvSectionCard } from '../OvSectionCard'
import { showToast } from '../showToast'
import { GallerySection, nothing } from './GallerySection'

/**
 * An entry is handed over whole as the style, where React reads the numbers as pixels. No height
 * is needed, since the class keeps the shape square. The third begins 17 px above the frame, which
 * cuts that part off. The left offset is also the React key, so two squares can't share one.
 */
const squares = [
  { width: 120, left: 66, top: 25.5, background: ambientColors.green },
  { width: 110, left: 462, top: 76.5, background: ambientColors.blue },
  { width: 130, left: 880, top: -17, background: ambientColors.mint },
]

/**
 * Squares and card grid are both positioned without a z-index, so the later one is painted on top:
 * the grid must stay after the squares, or they would cover the cards.
 */
export function GallerySurfaces() {
  return (
    <GallerySection
      icon={Layers}
      title="Messages et surfaces"
      subtitle="Le verre est réservé à ce qui flotte ; les listes restent sur carte pleine."
    >
      <OvCallout
        icon={Download}
        title="Korvalo 1.3.0 est disponible"
        text="Nouvelle interface, plus rapide sur tablette."
        trailing={<OvButton label="Mettre à jour" size="small" action={nothing} />}
      />
      <OvCallout
        icon={WifiOff}
        title="Hors ligne"
        text="Les ventes restent sur cet appareil et partiront au retour du réseau."
        tone="warn"
      />
      <div className="relative h-42.5 overflow-hidden rounded-card bg-page">
        {squares.map(square => (
          <div key={square.left} className="absolute aspect-square rounded-[26%]" style={square} />
        ))}
        <div className="absolute inset-0 grid grid-cols-3 gap-3.5 p-5">
          <OvSectionCard spacing={16} className="flex flex-col justify-end">
            <SurfaceName title="Carte pleine" text="Listes, tableaux" />
          </OvSectionCard>
          <OvGlassCard radius={24} className="flex flex-col justify-end">
            <SurfaceName title="Verre" text="Menu, barre du haut, panier" />
          </OvGlassCard>
          <OvGlassCard strong radius={24} className="flex flex-col justify-end">
            <SurfaceName title="Verre fort" text="Fenêtres, notifications" />
          </OvGlassCard>
        </div>
      </div>
      <div>
        <OvButton
          label="Montrer une notification"
          icon={Bell}
          variant="secondary"
          data-repeats
          action={() =>
            showToast('Article retiré', { detail: 'Huile végétale 1 L', actionLabel: 'Annuler', action: nothing })
          }
        />
      </div>
    </GallerySection>
  )
}

/**
 * Adds no element round its two lines, so the element it stands in lays them out directly.
 */
function SurfaceName({ title, text }: { title: string; text: string }) {
  return (
    <>
      <div className="body-14 font-bold">{title}</div>
      <div className="body-12.5 text-secondary">{text}</div>
    </>
  )
}
