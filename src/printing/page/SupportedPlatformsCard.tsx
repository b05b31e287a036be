/*
 * A card with one chip for each operating system, whose icons tell by their colour which ways to a
 * printer it has. All of it comes from the platforms table: the device at hand isn't asked
 * anything. The network is lit for each system, while Bluetooth is lit or dimmed.
 */
import { Apple, Bluetooth, type LucideIcon, Monitor, Network, Printer, Smartphone } from 'lucide-react'
import { Icon } from '../../ui/Icon'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'

/**
 * Without hasInstalledPrinters the icon is left out altogether, as for Android, whereas a false
 * hasBluetooth still draws one, dimmed.
 */
const platforms: { name: string; icon: LucideIcon; hasBluetooth: boolean; hasInstalledPrinters?: boolean }[] = [
  { name: 'Android', icon: Smartphone, hasBluetooth: true },
  { name: 'iOS', icon: Apple, hasBluetooth: false },
  { name: 'macOS', icon: Apple, hasBluetooth: false },
  { name: 'Windows', icon: Monitor, hasBluetooth: true, hasInstalledPrinters: true },
]

/** What each system can print through. */
export function SupportedPlatformsCard() {
  return (
    <OvSectionCard spacing={16} className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Monitor} hue="slate" title="Plateformes supportées" />
      <div className="flex flex-wrap gap-2">
        {platforms.map(({ name, icon, hasBluetooth, hasInstalledPrinters }) => (
          <div key={name} className="flex items-center gap-2 rounded-[10px] border border-card px-3 py-1.5 body-13">
            <Icon icon={icon} size={16} className="text-secondary" />
            {name}
            <Way icon={Network} label="Réseau" isOpen />
            <Way icon={Bluetooth} label="Bluetooth" isOpen={hasBluetooth} />
            {hasInstalledPrinters && <Way icon={Printer} label="Imprimantes installées" isOpen />}
          </div>
        ))}
      </div>
    </OvSectionCard>
  )
}

/**
 * Colour alone says nothing to a screen reader, so the label spells the state out: for iOS it
 * reads "Bluetooth : non". The tooltip has the label without the state.
 */
function Way({ icon, label, isOpen }: { icon: LucideIcon; label: string; isOpen: boolean }) {
  return (
    <span role="img" aria-label={`${label} : ${isOpen ? 'oui' : 'non'}`} data-tooltip={label}>
      <Icon icon={icon} size={14} className={isOpen ? 'text-ok-ink' : 'text-disabled'} />
    </span>
  )
}
