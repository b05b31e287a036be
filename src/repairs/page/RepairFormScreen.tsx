/*
 * Serves two routes with one page: without an id in the address it shows an empty form, and with
 * one it loads the repair and hands it to the same form body. loadForm fetches the job first and
 * the unlock code second, since the job says whether there is a code to ask for. A job that can't
 * be found comes back as null and ends in the empty state, apart from a failed read, which
 * OvLoaded reports.
 */
import { useAuth } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { useReadOnce } from '../../link/page/useReadOnce'
import { useRouteId } from '../../ui/navigation'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import type { RepairJob } from '../RepairJob'
import { RepairFormBody } from './RepairFormBody'

export interface OpenedRepair {
  job: RepairJob
  /** None for whoever may not see it, and when it can't be read here. */
  unlockCode: string | null
}

async function loadForm(id: number): Promise<OpenedRepair | null> {
  const job = await host.repairs.load(id)
  if (!job) return null
  const maySeeCode = useAuth.getState().permissions.allows('repairs.unlock_code')
  // Null also stands for a repair that has no code; the code is requested only when the right and
  // hasUnlockCode both hold.
  return { job, unlockCode: maySeeCode && job.repair.hasUnlockCode ? await host.repairs.unlockCode(id) : null }
}

/** Takes a device in or, with an id in the address, corrects what was written then. */
export function RepairFormScreen() {
  const id = useRouteId()
  const opened = useReadOnce({
    queryKey: [[], 'repairForm', id],
    // The cast holds because enabled keeps this from running while id is undefined.
    queryFn: () => loadForm(id as number),
    enabled: id !== undefined,
  })
  return (
    <OvPageScaffold title={id === undefined ? 'Nouveau dépôt' : 'Modifier la fiche'} backRoute="/repairs">
      {id === undefined ? (
        <RepairFormBody />
      ) : (
        <OvLoaded query={opened} failure="Impossible de charger la réparation">
          {opened =>
            opened ? (
              <RepairFormBody opened={opened} />
            ) : (
              <OvEmptyState pattern="centre" title="Réparation introuvable" />
            )
          }
        </OvLoaded>
      )}
    </OvPageScaffold>
  )
}
