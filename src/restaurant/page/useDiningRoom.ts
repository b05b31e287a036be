/*
 * Describes the dining room query once, for the hook and for fetches outside components.
 */
import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

export const diningRoom = {
  queryKey: [['diningRoom', 'diningOrders', 'users']] as const,
  queryFn: () => host.diningRoom.load(),
}

export const useDiningRoom = () => useQuery(diningRoom)
