/*
 * Sets the width wanted for the next logo, by text field or by slider. Both work on the same form
 * value, requestedWidth, which stays text so that half-typed input survives. The slider reads it
 * through a parsed copy and writes back a whole number.
 */
import { Info, Ruler, SlidersHorizontal } from 'lucide-react'
import { roundHalfAway } from '../../common/roundHalfAway'
import { OvCallout } from '../../ui/OvCallout'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSlider } from '../../ui/OvSlider'
import { OvTextField } from '../../ui/OvTextField'
import { narrowest, widest } from '../logoPicture'
import type { IdentityFields } from './LogoScreen'

const steps = 52
const advice = [
  ['Papier 58mm', '200-300 px'],
  ['Papier 80mm', '300-400 px'],
  ['Hauteur max', '150 px'],
]

export function LogoSizeCard({ form, change, field }: IdentityFields) {
  // Blank or non-numeric text shows as 300, which is also what LogoCard uses for it. The label
  // shows this number as typed, while the slider's position is clamped between narrowest and
  // widest. The slider's step is a 52nd of that range and may be a fraction, hence the rounding
  // before the value goes back into the field.
  const typed = /^\d+$/.test(form.requestedWidth.trim()) ? Number(form.requestedWidth) : 300
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading icon={SlidersHorizontal} hue="slate" title="Paramètres du logo" />
      <OvTextField
        label="Largeur souhaitée (pixels)"
        hint="300"
        unit="px"
        icon={Ruler}
        inputMode="numeric"
        help="Pour la prochaine image choisie"
        {...field('requestedWidth')}
      />
      <div className="flex items-center gap-3 body-12.5 text-muted tabular-nums">
        {narrowest}
        <OvSlider
          className="flex-1"
          label="Largeur souhaitée"
          valueLabel={`${typed}px`}
          value={Math.min(widest, Math.max(narrowest, typed))}
          min={narrowest}
          max={widest}
          step={(widest - narrowest) / steps}
          onChange={width => change({ requestedWidth: String(roundHalfAway(width)) })}
        />
        {widest}
      </div>
      <OvCallout
        icon={Info}
        tone="info"
        title="Recommandations"
        text={advice.map(([label, value]) => (
          <span key={label} className="block">
            {`• ${label}: `}
            <b>{value}</b>
          </span>
        ))}
      />
    </OvSectionCard>
  )
}
