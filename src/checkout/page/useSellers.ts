import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** Whose sales can be looked at one by one. */
export const useSellers = () =>
  useQuery({ queryKey: [['users'], 'active'], queryFn: () => host.users.listActiveUsers() })
