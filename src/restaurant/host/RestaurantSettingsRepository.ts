/*
 * Reads and writes the restaurant's options on top of the shop's general settings. Flags are kept
 * as booleans, while quick notes and the routing of categories to stations are JSON texts, checked
 * by a reader function on their way in. A text that is absent or fails its reader gives way to a
 * default, so loading still yields a full set.
 */
import { isRecord } from '../../common/isRecord'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import {
  defaultQuickNotes,
  type RestaurantFlag,
  type RestaurantSettings,
  type Station,
  stations,
} from '../RestaurantSettings'

/** How the restaurant works. Its mode is switched with the settings of the shop. */
export class RestaurantSettingsRepository {
  private readonly settings: SettingsRepository

  constructor(db: AppDatabase) {
    this.settings = new SettingsRepository(db)
  }

  load(): RestaurantSettings {
    return {
      mode: this.settings.getBool('restaurant_mode'),
      takeaway: this.settings.getBool('restaurant_takeaway', true),
      delivery: this.settings.getBool('restaurant_delivery', true),
      askCovers: this.settings.getBool('restaurant_ask_covers', true),
      quickNotes: this.read('restaurant_quick_notes', readNotes) ?? defaultQuickNotes,
      routing: this.read('restaurant_routing', readRouting) ?? new Map(),
    }
  }

  /** Each text stands for itself: one that is unreadable takes nothing from the other. */
  private read<T>(key: string, read: (value: unknown) => T): T | undefined {
    const text = this.settings.get(key)
    if (!text) return undefined
    try {
      return read(JSON.parse(text))
    } catch {
      return undefined
    }
  }

  setRestaurantFlag(flag: RestaurantFlag, enabled: boolean): void {
    this.settings.setBool(flag, enabled, 'restaurant')
  }

  setKitchenStation(categoryId: number, station: Station): void {
    // The whole map is read, changed and written back, since it is kept as one text. Category ids
    // become text keys there, and the reader turns them back into numbers.
    const routing = this.load().routing.set(categoryId, station)
    this.write('restaurant_routing', Object.fromEntries(routing))
  }

  saveQuickNotes(notes: string[]): void {
    // A list left empty is stored as such and read back empty: the default notes return just when
    // nothing readable is stored.
    this.write(
      'restaurant_quick_notes',
      notes.map(note => note.trim()).filter(note => note !== ''),
    )
  }

  private write(key: string, value: unknown): void {
    this.settings.set(key, JSON.stringify(value), { group: 'restaurant', type: 'json' })
  }
}

function readNotes(value: unknown): string[] {
  if (!Array.isArray(value)) throw new TypeError('Not a list')
  return value.map(String)
}

/**
 * A key that isn't all digits rejects the whole map, whereas an unknown station merely falls back
 * to the kitchen for its category.
 */
function readRouting(value: unknown): Map<number, Station> {
  if (!isRecord(value)) throw new TypeError('Not a map')
  return new Map(
    Object.entries(value).map(([id, station]) => {
      if (!/^\d+$/.test(id)) throw new TypeError('Not a category')
      return [Number(id), stations.find(known => known === station) ?? 'kitchen']
    }),
  )
}
