import type { UseQueryResult } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { OvLoadFailure } from './OvLoadFailure'
import { OvLoading } from './OvLoading'

interface OvLoadedProps<Data> {
  query: UseQueryResult<Data>
  /** Title of a failure, such as "Impossible de charger les clients". */
  failure: string
  children: (data: Data) => ReactNode
}

/** Draws what a query has read; until then that it is being read, or why it could not be, with a way to try again. */
export function OvLoaded<Data>({ query, failure, children }: OvLoadedProps<Data>) {
  if (query.isSuccess) return children(query.data)
  if (query.isPending) return <OvLoading />
  return <OvLoadFailure title={failure} error={query.error} retry={query.refetch} busy={query.isFetching} />
}
