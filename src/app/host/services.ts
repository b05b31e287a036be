import { ActivityJournalRepository } from '../../auth/host/ActivityJournalRepository'
import { AuthService } from '../../auth/host/AuthService'
import { readRightsFrom } from '../../auth/host/demandRight'
import { OwnerSetupService } from '../../auth/host/OwnerSetupService'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { RolePermissionService } from '../../auth/host/RolePermissionService'
import { UserManagementService } from '../../auth/host/UserManagementService'
import { UsersRepository } from '../../auth/host/UsersRepository'
import { CatalogueCalls } from '../../catalog/host/CatalogueCalls'
import { CategoryCalls } from '../../catalog/host/CategoryCalls'
import { FeedNoticeCalls } from '../../catalog/host/FeedNoticeCalls'
import { PackCalls } from '../../catalog/host/PackCalls'
import { ProductCalls } from '../../catalog/host/ProductCalls'
import { ProductPhotos } from '../../catalog/host/ProductPhotos'
import { ReviewCalls } from '../../catalog/host/ReviewCalls'
import { SampleDataCalls } from '../../catalog/host/SampleDataCalls'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { SettingsService } from '../../settings/host/SettingsService'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { InventoryRepository } from '../../stock/host/InventoryRepository'
import { LotCalls } from '../../stock/host/LotCalls'
import { MissingRequestRepository } from '../../stock/host/MissingRequestRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { AppearanceService } from './AppearanceService'
import type { HostConfig } from './config'
import { OpeningService } from './OpeningService'
import type { PreferencesStore } from './PreferencesStore'

interface HostParts {
  db: AppDatabase
  preferences: PreferencesStore
  config: HostConfig
}

/** What a page can call: the public methods of these services, by any signed-in user unless the method demands a right. */
export function createServices({ db, preferences, config }: HostParts) {
  readRightsFrom(db)
  const users = new UsersRepository(db)
  const auth = new AuthService(users, new CashRegisterRepository(db))
  return {
    auth,
    ownerSetup: new OwnerSetupService(db, preferences, users, auth),
    rolePermissions: new RolePermissionService(db, users),
    permissionOverrides: new PermissionOverrideService(db),
    users: new UserManagementService(db, users),
    activityJournal: new ActivityJournalRepository(db),
    appearance: new AppearanceService(preferences),
    opening: new OpeningService(db),
    settings: new SettingsService(db),
    shop: new ShopIdentity(new SettingsRepository(db), config.documents),
    catalogue: new CatalogueCalls(db),
    products: new ProductCalls(db, new ProductPhotos(config.support)),
    packs: new PackCalls(db),
    categories: new CategoryCalls(db),
    reviews: new ReviewCalls(db),
    sampleData: new SampleDataCalls(db),
    feedNotices: new FeedNoticeCalls(),
    lots: new LotCalls(db),
    inventories: new InventoryRepository(db),
    missing: new MissingRequestRepository(db),
  }
}

export type Services = ReturnType<typeof createServices>

/** What a page can call before anybody has signed in. */
export const openCalls = new Set<string>([
  'appearance.read',
  'opening.open',
  'auth.signedIn',
  'auth.loginWithPassword',
  'auth.loginWithPin',
  'auth.logout',
  'auth.listPinLoginUsers',
  'ownerSetup.state',
  'ownerSetup.complete',
  'ownerSetup.skip',
])
