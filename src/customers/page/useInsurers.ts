/*
 * Queries the insurers under a key that names their topic.
 */
import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

export const useInsurers = () => useQuery({ queryKey: [['insurers'], 'all'], queryFn: () => host.insurance.insurers() })
