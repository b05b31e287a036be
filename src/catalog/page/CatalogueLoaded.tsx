import type { ReactNode } from 'react'
import { OvLoadFailure } from '../../ui/OvLoadFailure'
import { OvLoading } from '../../ui/OvLoading'
import { readCatalogue, useCatalogue } from './useCatalogue'

interface CatalogueLoadedProps {
  /** Title of a failure, such as "Impossible de charger les produits". */
  failure: string
  children: ReactNode
}

/** Draws what the first products are enough for; until then that they are being read, or why they could not be. */
export function CatalogueLoaded({ failure, children }: CatalogueLoadedProps) {
  const error = useCatalogue(catalogue => catalogue.error)
  const hasBegun = useCatalogue(catalogue => catalogue.isComplete || catalogue.byName.length > 0)
  if (!error) return hasBegun ? children : <OvLoading />
  return <OvLoadFailure title={failure} error={error} retry={readCatalogue} />
}
