import { randomUUID } from 'node:crypto'
import type { PreferencesStore } from './PreferencesStore'

/** Once other data lie on this till: what a page has kept of the old ones, such as a cart, goes when it is loaded anew. */
export const markOtherData = (preferences: PreferencesStore) => preferences.set('shop_data', randomUUID())
