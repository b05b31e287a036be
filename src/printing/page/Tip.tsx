/*
 * A row with an icon beside a bold title and a muted text, drawn from its props alone; the setup
 * guide shows its steps with it.
 */
import type { LucideIcon } from 'lucide-react'
import { Icon } from '../../ui/Icon'

export function Tip({ icon, title, text }: { icon: LucideIcon; title: string; text: string }) {
  return (
    <div className="flex gap-3">
      <Icon icon={icon} size={18} className="mt-0.5 text-muted" />
      <div>
        <div className="body-14 font-semibold text-strong">{title}</div>
        <div className="body-13 text-muted">{text}</div>
      </div>
    </div>
  )
}
