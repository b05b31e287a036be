import { useAuth } from '../../auth/page/useAuth'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OpeningFault } from './OpeningFault'
import { ReloadButton } from './ReloadButton'

/** Stands in for a screen that could not be loaded or drawn. The browser's console tells why. */
export function ScreenFault() {
  if (!useAuth(auth => auth.user)) return <OpeningFault />
  return (
    <OvPageScaffold title="Page indisponible">
      <OvEmptyState
        pattern="centre"
        title="Cette page n'a pas pu s'afficher"
        text="Réessayez, ou choisissez une autre page dans le menu."
        action={<ReloadButton />}
      />
    </OvPageScaffold>
  )
}
