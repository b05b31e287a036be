/*
 * Puts its children on one card, under an optional heading that also names the section for screen
 * readers.
 */
import { type ReactNode, useId } from 'react'
import { OvSectionCard } from '../../ui/OvSectionCard'

/** Settings rows that belong together, on one card. */
export function SettingsGroup({ title, children }: { title?: string; children: ReactNode }) {
  // Keeps the headings of several groups apart.
  const id = useId()
  return (
    <section aria-labelledby={title && id}>
      {title && (
        <h3 id={id} className="overline-label mb-2.5 px-1">
          {title}
        </h3>
      )}
      <OvSectionCard spacing={0}>{children}</OvSectionCard>
    </section>
  )
}
