import { useQuery } from '@tanstack/react-query'
import type { DutyPeriod } from '../../data/db/tables'
import { host } from '../../link/page/host'

const longestWait = 24 * 3600 * 1000

/** How long a query waits that is to be read again just after this moment. */
export const untilAfter = (moment?: Date) =>
  Math.min(Math.max((moment?.getTime() ?? Number.POSITIVE_INFINITY) - Date.now(), 0) + 1000, longestWait)

/** The duty period open now. It comes and goes by itself. */
export function useCurrentDutyPeriod(): DutyPeriod | undefined {
  const { data } = useQuery({
    queryKey: [['duty'], 'current'],
    queryFn: async () => {
      const now = new Date()
      const [active, next] = await Promise.all([host.duty.activeAt(now), host.duty.nextAfter(now)])
      return { active, changesAt: active?.endsAt ?? next?.startsAt }
    },
    refetchInterval: ({ state }) => untilAfter(state.data?.changesAt),
    // A till whose screen is off would wait as long once more.
    refetchIntervalInBackground: true,
  })
  return data?.active
}
