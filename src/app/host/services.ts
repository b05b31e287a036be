import { readRightsFrom } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { AppearanceService } from './AppearanceService'
import type { HostConfig } from './config'
import type { PreferencesStore } from './PreferencesStore'

export interface HostParts {
  db: AppDatabase
  preferences: PreferencesStore
  config: HostConfig
}

/** What a page can call: the public methods of these services, by any signed-in user unless the method demands a right. */
export function createServices({ db, preferences }: HostParts) {
  readRightsFrom(db)
  return {
    appearance: new AppearanceService(preferences),
  }
}

export type Services = ReturnType<typeof createServices>

/** What a page can call before anybody has signed in. */
export const openCalls = new Set<string>(['appearance.read'])
