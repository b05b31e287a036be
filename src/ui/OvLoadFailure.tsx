import { RefreshCw } from 'lucide-react'
import { OvButton } from './OvButton'
import { OvEmptyState } from './OvEmptyState'

interface OvLoadFailureProps {
  /** Such as "Impossible de charger les clients". */
  title: string
  error: Error
  retry: () => void
  busy?: boolean
}

/** Stands in place of what could not be read, and says why. */
export function OvLoadFailure({ title, error, retry, busy }: OvLoadFailureProps) {
  return (
    <OvEmptyState
      pattern="centre"
      title={title}
      text={`Erreur : ${error.message}`}
      action={<OvButton label="Réessayer" icon={RefreshCw} variant="secondary" busy={busy} action={retry} />}
    />
  )
}
