import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

export const restaurantSettings = {
  queryKey: [['settings'], 'restaurant'] as const,
  queryFn: () => host.restaurant.load(),
}

export const useRestaurantSettings = () => useQuery(restaurantSettings)

/** False until it is known, and while nobody is signed in. */
export const useRestaurantMode = () => useRestaurantSettings().data?.mode === true
