import { useRouteError } from 'react-router'
import { useAuth } from '../../auth/page/useAuth'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OpeningFault } from './OpeningFault'
import { ReloadButton } from './ReloadButton'

/** Stands in for a screen that could not be loaded or drawn; the menu still leads to the others. */
export function ScreenFault() {
  const { message } = useRouteError() as Error
  if (!useAuth(auth => auth.user)) return <OpeningFault />
  return (
    <OvPageScaffold title="Page indisponible">
      <OvEmptyState
        pattern="centre"
        title="Cette page n'a pas pu s'afficher"
        text={`Erreur : ${message}`}
        action={<ReloadButton />}
      />
    </OvPageScaffold>
  )
}
