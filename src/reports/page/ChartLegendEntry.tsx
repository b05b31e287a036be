import { hueAccentColor, type OvHue } from '../../ui/tokens'

/** What a colour of a chart stands for. */
export const ChartLegendEntry = ({ hue, label }: { hue: OvHue; label: string }) => (
  <span className="flex items-center gap-1.5 body-12 text-secondary">
    <span className="size-2.5 rounded-[3px]" style={{ background: hueAccentColor(hue) }} />
    {label}
  </span>
)
