import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** Those who work here now, to choose one of them. */
export const useActiveUsers = () =>
  useQuery({ queryKey: [['users'], 'active'], queryFn: () => host.users.listActiveUsers() })
