import { hueAccentColor, type OvHue } from '../../ui/tokens'

/** What each colour of a chart stands for. */
export const ChartLegend = ({ entries }: { entries: Record<string, OvHue> }) => (
  <div className="flex flex-wrap justify-end gap-x-4 gap-y-1 body-12 text-secondary">
    {Object.entries(entries).map(([label, hue]) => (
      <span key={label} className="flex items-center gap-1.5">
        <span className="size-2.5 rounded-[3px]" style={{ background: hueAccentColor(hue) }} />
        {label}
      </span>
    ))}
  </div>
)
