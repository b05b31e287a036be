import type { ComponentProps } from 'react'
import { OvAmbientBackground } from '../../ui/OvAmbientBackground'
import { OvEmptyState } from '../../ui/OvEmptyState'

/** For a place where there is nothing else to show. */
export function FullPageMessage(props: Omit<ComponentProps<typeof OvEmptyState>, 'pattern'>) {
  return (
    <main className="relative grid h-full place-items-center">
      <OvAmbientBackground />
      <div className="relative">
        <OvEmptyState pattern="centre" {...props} />
      </div>
    </main>
  )
}
