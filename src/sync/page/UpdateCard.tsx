/*
 * Draws the card with the installed version and, depending on the update status, one button:
 * download when a newer version is available, otherwise a search for one. It reads the same query
 * as the banner, and statusLine turns the status into the sentence under the version.
 */
import { host } from '../../link/page/host'
import { BrandMark } from '../../ui/BrandMark'
import { OvButton } from '../../ui/OvButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { UpdateState } from '../UpdateState'
import { openDownloadPage } from './openDownloadPage'
import { useUpdateState } from './UpdateBanner'

/** Which version this is, and whether there is a newer one. */
export function UpdateCard() {
  const { data: state } = useUpdateState()
  if (!state) return null
  // Without a download page there is neither a status line nor a search button, and the card shows
  // just the version unless an update is available.
  const { status, installed, downloadPage } = state
  return (
    <OvSectionCard className="flex flex-wrap items-center gap-3.5">
      <BrandMark size={44} />
      <div className="min-w-60 flex-1">
        <h3 className="font-semibold text-strong">Version {installed}</h3>
        {downloadPage && <p className={status === 'error' ? 'text-err-ink' : 'text-secondary'}>{statusLine(state)}</p>}
      </div>
      {status === 'available' ? (
        <OvButton label="Télécharger" action={() => openDownloadPage(state)} />
      ) : (
        downloadPage && (
          <OvButton
            label="Rechercher une mise à jour"
            variant="secondary"
            data-testid="update-check"
            busy={status === 'checking'}
            action={() => host.updates.check()}
          />
        )
      )}
    </OvSectionCard>
  )
}

function statusLine({ status, manifest, errorMessage = 'Erreur' }: UpdateState): string {
  // All the sentences are built before one is picked, so the version is read even when there is no
  // manifest, hence the optional access.
  return {
    idle: 'Korvalo vous prévient quand une nouvelle version est publiée sur le site.',
    checking: 'Recherche en cours…',
    upToDate: 'Korvalo est à jour.',
    available: `Version ${manifest?.version} disponible.`,
    error: errorMessage,
  }[status]
}
