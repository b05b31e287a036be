/** Where the tickets of a category come out; `none`: its dishes are served without one. */
export type Station = 'kitchen' | 'bar' | 'none'

const stationLabels: Record<Station, string> = { kitchen: 'Cuisine', bar: 'Bar', none: 'Aucun bon' }

export const stations = Object.keys(stationLabels) as Station[]
export const stationLabel = (station: Station) => stationLabels[station]

export interface RestaurantSettings {
  mode: boolean
  takeaway: boolean
  delivery: boolean
  /** How many guests sit down, when a table is opened. */
  askCovers: boolean
  /** Offered when a note is written for the kitchen. */
  quickNotes: string[]
  /** By category. */
  routing: Map<number, Station>
}

/** What is switched on and off, by the setting that holds it. */
const restaurantFlags = {
  restaurant_takeaway: 'takeaway',
  restaurant_delivery: 'delivery',
  restaurant_ask_covers: 'askCovers',
} as const satisfies Record<string, keyof RestaurantSettings>
export type RestaurantFlag = keyof typeof restaurantFlags

export const defaultQuickNotes = [
  'Sans piment',
  'Pimenté',
  'Bien cuit',
  'À point',
  'Sans oignon',
  'Sans glace',
  'À emporter',
  'Servir en premier',
]

export const stationForCategory = ({ routing }: RestaurantSettings, categoryId?: number | null): Station =>
  routing.get(categoryId ?? 0) ?? 'kitchen'
