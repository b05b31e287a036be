import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import { isFoundBy, isNarrowing, mostShown, type RegisterPeriod, type RegisterSearch } from '../RegisterSearch'

const typingPause = 250

/** The last prescriptions of a period, and what is found: at once among these, a moment later among all of them. */
export function usePrescriptionsRegister(search: RegisterSearch) {
  const { data: last } = useQuery(lastOf(search.period))
  const { data: renewable } = useQuery({
    queryKey: [['prescriptions', 'sales', 'returns'], 'countRenewable'],
    queryFn: () => host.prescriptions.countRenewable(),
  })
  const amongLast = useQuery({ ...lastOf(search.period), select: views => views.filter(isFoundBy(search)) })
  const isBeyond = last?.length === mostShown && isNarrowing(search)
  const amongAll = useQuery({
    queryKey: [['prescriptions', 'sales', 'returns', 'users'], 'foundPrescriptions', search],
    async queryFn({ signal }) {
      await new Promise(resume => setTimeout(resume, typingPause))
      signal.throwIfAborted()
      return host.prescriptions.search(search)
    },
    enabled: isBeyond,
    // While none is known, there is nothing to show but that they are being looked for.
    placeholderData: (before = last) => {
      const known = before?.filter(isFoundBy(search))
      return known?.length ? known : undefined
    },
  })
  return { last, renewable, found: isBeyond ? amongAll : amongLast }
}

const lastOf = (period: RegisterPeriod) =>
  queryOptions({
    queryKey: [['prescriptions', 'sales', 'returns', 'users'], 'register', period],
    queryFn: () => host.prescriptions.register(period),
    placeholderData: keepPreviousData,
  })
