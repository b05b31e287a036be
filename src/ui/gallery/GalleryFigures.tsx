/*
 * Shows how amounts, statistics, hues, tones and small marks look together. The rows of badges and
 * amounts are drawn from lists, so a list decides both what appears and in which order. The one
 * state is a counter that lets the success mark be replayed.
 */
import { Banknote, ChartSpline, Pill, Receipt, Users } from 'lucide-react'
import { useState } from 'react'
import { OvAvatar } from '../OvAvatar'
import { OvButton } from '../OvButton'
import { OvCountBadge } from '../OvCountBadge'
import { OvIconBadge } from '../OvIconBadge'
import { OvKeyHint } from '../OvKeyHint'
import { OvMark } from '../OvMark'
import { OvMoneyText } from '../OvMoneyText'
import { OvSectionHeading } from '../OvSectionHeading'
import { OvSpinner } from '../OvSpinner'
import { OvStatCard } from '../OvStatCard'
import { OvSuccessMark } from '../OvSuccessMark'
import { SparklinePainter } from '../SparklinePainter'
import { hueAccentColor, type OvHue, type OvTone, toneColor } from '../tokens'
import { GalleryLabel, GalleryRow, GallerySection } from './GallerySection'

/**
 * Drawn twice, plain and solid, in this order. The type refuses a name that is no hue but doesn't
 * notice one that is absent: a hue added to the tokens must be added here by hand. An entry also
 * serves as React key, so it may stand here once.
 */
const hues: OvHue[] = [
  'officine',
  'indigo',
  'violet',
  'rose',
  'orange',
  'emerald',
  'teal',
  'sky',
  'slate',
  'amber',
  'cyan',
  'lime',
  'fuchsia',
]
/**
 * These badges share the hue "officine", so what differs between them comes from the tone. As with
 * the hues, a new tone has to be entered by hand.
 */
const tones: OvTone[] = ['ok', 'warn', 'err', 'info', 'brand', 'neutral']

/**
 * The sample amounts cover different widths and signs, from -12 000 to the ten digits of 1 234 567
 * 890, at the same size 24 in cards of equal width. The row below does the reverse: one amount, 11
 * 500, in five sizes, which are also the keys and so must differ.
 */
export function GalleryFigures() {
  // Used as the key of the success mark and shown nowhere. When it goes from 0 to 1, React drops
  // the old mark and mounts a new one, which starts from its beginning; with an unchanged key the
  // mark would merely be rendered again.
  const [sale, setSale] = useState(0)
  return (
    <GallerySection
      icon={ChartSpline}
      title="Chiffres et repères"
      subtitle="Un montant se lit de loin, sa devise de près."
    >
      <div className="grid grid-cols-4 gap-3">
        <OvStatCard
          icon={Banknote}
          hue="indigo"
          label="Espèces attendues"
          value={<OvMoneyText amount={248500} size={24} />}
        />
        <OvStatCard
          icon={Receipt}
          hue="officine"
          label="Chiffre d’affaires de l’année en cours"
          value={<OvMoneyText amount={1234567890} size={24} />}
        />
        <OvStatCard
          icon={Users}
          hue="rose"
          label="Crédits en retard"
          value={<OvMoneyText amount={-12000} size={24} color="var(--error-text)" />}
        />
        <div className="h-18">
          <SparklinePainter
            values={[3, 5, 4, 8, 6, 9, 7]}
            lineColor={hueAccentColor('violet')}
            fillColor={toneColor('violet')}
          />
        </div>
      </div>
      <GalleryRow gap={24}>
        {[40, 32, 24, 16, 14].map(size => (
          <OvMoneyText key={size} amount={11500} size={size} />
        ))}
      </GalleryRow>

      <GalleryLabel>Tête de section</GalleryLabel>
      <OvSectionHeading
        icon={Receipt}
        hue="sky"
        title="Réceptions"
        subtitle="Les trente derniers jours"
        trailing={<OvCountBadge count={4} tone="neutral" />}
      />

      <GalleryLabel>Teintes et tons</GalleryLabel>
      <GalleryRow>
        {hues.map(hue => (
          <OvIconBadge key={hue} icon={Pill} hue={hue} size={40} />
        ))}
      </GalleryRow>
      <GalleryRow>
        {hues.map(hue => (
          <OvIconBadge key={hue} icon={Pill} hue={hue} size={40} solid />
        ))}
      </GalleryRow>
      <GalleryRow>
        {tones.map(tone => (
          <OvIconBadge key={tone} icon={Pill} hue="officine" tone={tone} size={40} circle />
        ))}
      </GalleryRow>

      <GalleryLabel>Repères</GalleryLabel>
      <GalleryRow gap={24}>
        <OvAvatar name="Client comptoir" size={44} />
        <OvAvatar name="Awa Koné" size={44} selected />
        <OvAvatar name="" size={44} disabled />
        <OvMark pattern="corner" />
        <OvMark pattern="centre" />
        <OvMark pattern="diagonal" />
        <OvKeyHint text="Échap" />
        <span className="text-progress">
          <OvSpinner label="Chargement" />
        </span>
        <OvSuccessMark key={sale} />
        <OvButton label="Rejouer" variant="ghost" size="small" action={() => setSale(sale + 1)} />
      </GalleryRow>
    </GallerySection>
  )
}
