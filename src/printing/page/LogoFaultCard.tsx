/*
 * Shows the last technical fault beside a few facts about the platform and the current logo, as
 * plain text that can be selected and copied.
 */
import { Bug } from 'lucide-react'
import type { LogoConfig } from '../../settings/LogoConfig'
import { Icon } from '../../ui/Icon'

/** For whoever is called to help: why the last picture could not be read. */
export function LogoFaultCard({ fault, config }: { fault: string; config: LogoConfig }) {
  const { base64Data, enabled } = config
  // The byte count comes from the base64 text: four characters carry three bytes, padding carries
  // none. "QUI=" loses its "=", and 3 * 3 / 4 = 2.25 is floored to 2. No logo gives 0.
  const lines = [
    `Dernière erreur: ${fault}`,
    `Platform: ${navigator.platform}`,
    `Has logo: ${Boolean(base64Data)}`,
    `Enabled: ${enabled}`,
    `Aperçu: ${Math.floor(((base64Data?.replace(/=+$/, '').length ?? 0) * 3) / 4)} octets`,
  ]
  return (
    <div className="rounded-[20px] bg-err-tint p-5 select-text">
      <h2 className="mb-2 flex items-center gap-2 body-14 font-bold text-err-ink">
        <Icon icon={Bug} size={18} />
        Debug Info
      </h2>
      {lines.map(line => (
        <div key={line} className="font-mono text-[12px] wrap-anywhere">
          {line}
        </div>
      ))}
    </div>
  )
}
