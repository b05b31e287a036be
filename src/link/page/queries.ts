import { onlineManager, type Query, QueryClient } from '@tanstack/react-query'
import type { Change } from '../protocol'
import type { Topic } from '../topics'

// The host is on this machine: a network that goes away says nothing of it, and no query may wait for it to come back.
onlineManager.setEventListener(() => undefined)

export const queries = new QueryClient({
  defaultOptions: {
    // What the page has read stays true until the host says that it has changed.
    queries: {
      staleTime: Number.POSITIVE_INFINITY,
      refetchOnWindowFocus: false,
      retry: (_, error) => error.name === 'LinkLost',
    },
  },
})

declare module '@tanstack/react-query' {
  interface Register {
    /**
     * First every topic that the query shows: it is read again when one of them changes. None for a copy that is
     * patched row by row.
     */
    queryKey: readonly [topics: readonly Topic[], ...rest: unknown[]]
  }
}

/** Every query that shows something of these topics. */
export async function readAgain(...topics: Topic[]): Promise<void> {
  const showsThem = ({ queryKey }: Query) => topics.some(topic => queryKey[0].includes(topic))
  // What is being read for the first time isn't started anew, and may have been read before the change.
  const firstRead = queries
    .getQueryCache()
    .findAll({ fetchStatus: 'fetching', predicate: query => showsThem(query) && query.state.status === 'pending' })
  await queries.invalidateQueries({ predicate: showsThem })
  if (firstRead.length > 0) await queries.invalidateQueries({ predicate: query => firstRead.includes(query) })
}

const changeListeners = new Set<(...change: Change) => void>()

/** For what is patched row by row instead of read again. */
export function onChanged(listener: (...change: Change) => void): () => void {
  changeListeners.add(listener)
  return () => changeListeners.delete(listener)
}

/** What a commit has changed, as the host tells it. */
export function changed(changes: Change[]): void {
  readAgain(...changes.map(([topic]) => topic))
  for (const change of changes) for (const tell of changeListeners) tell(...change)
}
