import { type QueryKey, type UseQueryResult, useQuery } from '@tanstack/react-query'
import { useRef } from 'react'

interface ReadOnce<Data> {
  queryKey: QueryKey & readonly [[], ...unknown[]]
  queryFn: () => Promise<Data>
  enabled?: boolean
}

/** For what a form opens with: it stays as it was read as long as the form is there, however long another page covers it. */
export function useReadOnce<Data>(options: ReadOnce<Data>): UseQueryResult<Data> {
  const read = useRef<Data>(undefined)
  const query = useQuery<Data>({ ...options, staleTime: 'static', gcTime: 0, initialData: () => read.current })
  read.current = query.data
  return query
}
