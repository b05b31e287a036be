/*
 * Shows the address that led nowhere, as a full-page message with a button back to the dashboard.
 */
import { House } from 'lucide-react'
import { useLocation } from 'react-router'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { FullPageMessage } from './FullPageMessage'

/**
 * The pathname leaves out the query and the hash.
 */
export function NotFoundPage() {
  return (
    <FullPageMessage
      title="Page non trouvée"
      text={useLocation().pathname}
      action={<OvButton label="Retour à l'accueil" icon={House} action={() => go('/dashboard')} />}
    />
  )
}
