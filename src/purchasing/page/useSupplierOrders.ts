/*
 * Reads the list of supplier orders from the host, under one fixed query key.
 */
import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** The newest first. */
export const useSupplierOrders = () =>
  useQuery({
    queryKey: [['supplierOrders', 'suppliers'], 'all'],
    queryFn: () => host.supplierOrders.listOrders(),
  })
