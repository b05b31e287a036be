import { type UseQueryOptions, useQuery } from '@tanstack/react-query'

/** For a question that is asked when a form is saved: what it takes is read before, so that nobody waits for it then. */
export function useReadAhead<Answer>(
  query: Pick<UseQueryOptions<Answer>, 'queryKey' | 'queryFn'>,
): () => Promise<Answer | undefined> {
  const { data, refetch } = useQuery({ ...query, gcTime: 0 })
  // Whoever is quick may be here before the answer.
  return async () => data ?? (await refetch({ cancelRefetch: false })).data
}
