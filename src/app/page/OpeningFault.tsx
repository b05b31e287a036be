import { useRouteError } from 'react-router'
import { FullPageMessage } from './FullPageMessage'
import { ReloadButton } from './ReloadButton'

/** Nothing can be shown: as a rule because the shop's data could not be opened. */
export function OpeningFault() {
  const { message } = useRouteError() as Error
  return <FullPageMessage title="Korvalo n'a pas pu s'ouvrir" text={`Erreur : ${message}`} action={<ReloadButton />} />
}
