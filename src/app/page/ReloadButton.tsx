import { useLink } from '../../link/page/openLink'
import { OvButton } from '../../ui/OvButton'

/** Loads the page anew, which keeps the sign-in and the cart. Not without the host: the browser would be left with nothing. */
export function ReloadButton() {
  const isLost = useLink(link => link.state === 'lost')
  return <OvButton label="Réessayer" action={isLost ? undefined : () => location.reload()} />
}
