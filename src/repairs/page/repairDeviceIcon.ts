import { Gamepad2, Laptop, type LucideIcon, MonitorSmartphone, Smartphone, Tablet, Tv, Watch } from 'lucide-react'

/** The first word that the kind of device holds says what it looks like. */
const icons: [words: string[], icon: LucideIcon][] = [
  [['tablette'], Tablet],
  [['ordinateur', 'pc'], Laptop],
  [['montre'], Watch],
  [['console'], Gamepad2],
  [['téléphone', 'smartphone'], Smartphone],
  [['télé', 'tv'], Tv],
]

export function repairDeviceIcon(deviceType: string): LucideIcon {
  const type = deviceType.toLowerCase()
  return icons.find(([words]) => words.some(word => type.includes(word)))?.[1] ?? MonitorSmartphone
}
