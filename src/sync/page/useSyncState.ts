import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import type { SyncState } from '../SyncState'

export const useSyncQuery = () => useQuery({ queryKey: [['sync']], queryFn: () => host.sync.state() })

/** Undefined until it is known, and for a till without a server, which has nothing to say. */
export function useSyncState(): SyncState | undefined {
  const { data } = useSyncQuery()
  return data?.serverBaseUrl ? data : undefined
}
