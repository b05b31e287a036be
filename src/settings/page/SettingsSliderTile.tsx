/*
 * Puts a slider under the title of a row, with the current value at the end of the title line. The
 * parent holds the value and words its label.
 */
import { OvSlider } from '../../ui/OvSlider'
import { SettingsRow, type SettingsRowProps } from './SettingsRow'

interface Props extends SettingsRowProps {
  title: string
  value: number
  min: number
  max: number
  valueLabel: string
  onChange: (value: number) => void
}

/** A value in eight steps. */
export function SettingsSliderTile({ icon, title, value, min, max, valueLabel, onChange }: Props) {
  // The range 40 to 72 gives steps of 4.
  return (
    <SettingsRow
      icon={icon}
      title={
        <span className="flex justify-between gap-3">
          {title}
          <span className="text-brand-ink tabular-nums">{valueLabel}</span>
        </span>
      }
    >
      <OvSlider
        label={title}
        valueLabel={valueLabel}
        value={value}
        min={min}
        max={max}
        step={(max - min) / 8}
        onChange={onChange}
      />
    </SettingsRow>
  )
}
