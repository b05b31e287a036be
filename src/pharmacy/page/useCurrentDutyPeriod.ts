import { useQuery } from '@tanstack/react-query'
import type { DutyPeriod } from '../../data/db/tables'
import { host } from '../../link/page/host'

const longestWait = 24 * 3600 * 1000

/** The duty period open now. It comes and goes by itself, a second after its time. */
export function useCurrentDutyPeriod(): DutyPeriod | undefined {
  const { data } = useQuery({
    queryKey: [['duty'], 'current'],
    queryFn: async () => {
      const now = new Date()
      const [active, next] = await Promise.all([host.duty.activeAt(now), host.duty.nextAfter(now)])
      return { active, changesAt: active?.endsAt ?? next?.startsAt }
    },
    refetchInterval: ({ state }) => {
      const changesAt = state.data?.changesAt?.getTime() ?? Number.POSITIVE_INFINITY
      return Math.min(Math.max(changesAt - Date.now(), 0) + 1000, longestWait)
    },
    // A till whose screen is off would wait as long once more.
    refetchIntervalInBackground: true,
  })
  return data?.active
}
