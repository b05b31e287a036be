/*
 * Asks the host for the update state and shows a banner when a newer version is to be announced.
 * The same query hook serves the update card, so both read one cached answer. The buttons either
 * put the version off through the host or open the download page.
 */
import { useQuery } from '@tanstack/react-query'
import { Download } from 'lucide-react'
import { host } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { isAnnounced } from '../UpdateState'
import { openDownloadPage } from './openDownloadPage'

export const useUpdateState = () => useQuery({ queryKey: [['updates']], queryFn: () => host.updates.state() })

/** Above every page, until the newer version is installed or put off. */
export function UpdateBanner() {
  const { data: state } = useUpdateState()
  // Also covers the time before the first answer, when there are no data yet.
  if (!state?.manifest || !isAnnounced(state)) return null
  // A mandatory version takes the warning tone and loses "Plus tard".
  const { version, mandatory } = state.manifest
  return (
    <div className="px-3 pt-3 transition-opacity duration-200 starting:opacity-0">
      <OvCallout
        icon={Download}
        tone={mandatory ? 'warn' : 'brand'}
        title={`${mandatory ? 'Mise à jour obligatoire' : 'Nouvelle version disponible'} : Korvalo ${version}`}
        trailing={
          <>
            {!mandatory && (
              <OvButton label="Plus tard" variant="ghost" size="small" action={() => host.updates.dismiss()} />
            )}
            <OvButton
              label="Télécharger"
              size="small"
              data-testid="update-banner-open"
              action={() => openDownloadPage(state)}
            />
          </>
        }
      />
    </div>
  )
}
