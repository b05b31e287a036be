/*
 * Lets the user pick, for each category, the station that gets its order slips. A choice is sent
 * to the host at once, with no save button, and nothing is kept here: the selection comes from the
 * routing passed in.
 */
import { useCategories } from '../../catalog/page/useCatalogue'
import { host } from '../../link/page/host'
import { saveSetting } from '../../settings/page/saveSetting'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { type Station, stationLabel, stations } from '../RestaurantSettings'

/**
 * Built once when the module loads, as the stations don't depend on any props; their order there
 * is the order of the buttons.
 */
const segments = stations.map(station => ({ value: station, label: stationLabel(station) }))

/** Which station prepares each category. */
export function KitchenRoutingEditor({ routing }: { routing: Map<number, Station> }) {
  // A category missing from the routing map shows as 'kitchen', so one that was just created needs
  // no entry.
  const categories = useCategories()
  return (
    <div className="flex flex-col gap-3 border-t border-card p-4">
      <p className="body-12.5 text-muted">
        Chaque catégorie part en cuisine, au bar, ou sans bon (boissons en bouteille, vitrine…).
      </p>
      {categories.length === 0 && <p>Aucune catégorie : tous les articles partent en cuisine.</p>}
      {categories.map(({ id, name }) => (
        <div key={id} className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <span className="w-45 truncate font-semibold">{name}</span>
          <OvSegmentedControl
            label={`Bon de ${name}`}
            segments={segments}
            selected={routing.get(id) ?? 'kitchen'}
            onChange={station => saveSetting(host.restaurant.setKitchenStation(id, station))}
          />
        </div>
      ))}
    </div>
  )
}
