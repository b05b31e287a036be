import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../ui/Icon'

/** A line about a supplier or a reception; the icon stands beside the first line of a long note. */
export const Fact = ({ icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <div className="flex items-start gap-2.5 wrap-anywhere">
    <Icon icon={icon} size={16} className="mt-0.5 text-muted" />
    <span className="whitespace-pre-line">{children}</span>
  </div>
)
