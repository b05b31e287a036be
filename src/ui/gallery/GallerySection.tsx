/*
 * Gives the gallery's sections their common frame: a card with a heading, under which the pieces
 * stack in one column. Labels and wrapping rows divide that column.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvSectionCard } from '../OvSectionCard'
import { OvSectionHeading } from '../OvSectionHeading'

interface GallerySectionProps {
  icon: LucideIcon
  title: string
  subtitle: string
  children: ReactNode
}

export function GallerySection({ icon, title, subtitle, children }: GallerySectionProps) {
  return (
    <OvSectionCard radius={24} className="mb-3.5 flex flex-col gap-3">
      <div className="mb-0.5">
        <OvSectionHeading icon={icon} hue="slate" title={title} subtitle={subtitle} large />
      </div>
      {children}
    </OvSectionCard>
  )
}

export function GalleryLabel({ children }: { children: string }) {
  return <h3 className="mt-1 overline-label uppercase">{children}</h3>
}

/** Its pieces go on to the next line where the width is short. */
export function GalleryRow({ gap = 8, children }: { gap?: number; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center" style={{ gap }}>
      {children}
    </div>
  )
}

/**
 * Takes no argument, so TypeScript accepts it both as an action and as an onChange that hands over
 * a value. A sample given this handler keeps the value it was given.
 */
export const nothing = () => {}
