import { eq } from 'drizzle-orm'
import { isRecord } from '../../common/isRecord'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PaymentMethodsTable } from '../../data/db/tables'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { type ServerAnswer, type ServerClient, ServerFault } from '../../sync/host/ServerClient'
import { configFromStored, configToJson, isKeyActive, type MonnaieConfig, readMonnaieConfig } from '../MonnaieConfig'
import { foreignKey, MonnaiePortalError, portalError } from '../MonnaiePortalError'
import type { VoucherPortal } from '../VoucherPortal'
import { DeviceSecret } from './DeviceSecret'
import { MonnaieStore } from './MonnaieStore'
import { deviceKeyFingerprint } from './voucherTokens'

/** With which this till signs vouchers and requests for payment. */
interface Signer {
  config: MonnaieConfig
  keyId: number
  key: Buffer
}

export const methodSlug = 'olvex-monnaie'

export const notReady = 'Olvex Monnaie n’est pas prête sur cette caisse'

export const unixTime = () => Math.floor(Date.now() / 1000)

/**
 * This till's side of the change-voucher service, for the one account of the shop: what the service allows, the key that
 * the till signs with, and the payment method, which is there exactly while both are in order.
 */
export class MonnaieService {
  readonly store: MonnaieStore
  private readonly settings: SettingsRepository
  private readonly methods: PaymentMethodRepository
  private readonly secret: DeviceSecret

  constructor(
    private readonly db: AppDatabase,
    preferences: PreferencesStore,
    readonly server: ServerClient,
    readonly portal: VoucherPortal,
  ) {
    this.store = new MonnaieStore(db)
    this.settings = new SettingsRepository(db)
    this.methods = new PaymentMethodRepository(db)
    this.secret = new DeviceSecret(preferences, portal.accountKey)
  }

  get isMonnaieModuleEnabled(): boolean {
    return this.settings.getBool('olvex_monnaie_module')
  }

  /** For a shop that has an account. */
  get isOn(): boolean {
    return this.portal.accountKey !== '' && this.isMonnaieModuleEnabled
  }

  /** As last heard of the service. What it said of another account doesn't hold. */
  loadConfig(): MonnaieConfig | undefined {
    const config = this.storedConfig()
    return config?.accountKey === this.portal.accountKey ? config : undefined
  }

  /** Of whichever account. */
  storedConfig(): MonnaieConfig | undefined {
    try {
      return configFromStored(this.settings.get('olvex_monnaie_config') ?? '{}', this.portal.linkSite)
    } catch {
      return undefined
    }
  }

  deviceKey(): Buffer | undefined {
    const secret = this.secret.read()
    return secret === undefined ? undefined : Buffer.from(secret, 'base64url')
  }

  /** None while vouchers can't be given or taken here. It needs no network. */
  signer(): Signer | undefined {
    const config = this.isOn ? this.loadConfig() : undefined
    if (!config?.enabled || config.suspended || !isKeyActive(config)) return undefined
    const key = this.deviceKey()
    return key && { config, keyId: config.keyId!, key }
  }

  async refreshStatus(): Promise<void> {
    const answer = await this.request('/status', { seconds: 15 })
    if (answer.status !== 200) throw portalError(answer)
    // Whoever stands between the till and the service answers with a page of their own.
    if (!isRecord(answer.body)) throw new ServerFault('réponse illisible')
    const { accountKey, linkSite } = this.portal
    this.saveConfig(configToJson(readMonnaieConfig(answer.body, accountKey, unixTime(), linkSite)))
  }

  /** The secret leaves this device here only, and encrypted: the server's address is an https one. */
  async registerDeviceKey(): Promise<void> {
    const known = this.secret.read()
    const secret = known ?? this.secret.create()
    const answer = await this.request('/keys', { body: { secret }, seconds: 15 })
    if (answer.status === 409 && !this.isOwnKey(answer.body, secret)) {
      // The service would honour nothing that is signed with it.
      if (!known) this.secret.delete()
      throw new MonnaiePortalError(
        'Cette caisse a déjà une clé Olvex Monnaie que cet appareil ne connaît pas. Révoquez-la dans l’espace client (Olvex Monnaie → Caisses), puis réessayez.',
        foreignKey,
      )
    }
    if (answer.status !== 201 && answer.status !== 409) throw portalError(answer)
    await this.refreshStatus()
  }

  /** Registered twice is registered: the first answer may have been lost. */
  private isOwnKey(body: unknown, secret: string): boolean {
    const { key } = isRecord(body) ? body : {}
    return isRecord(key) && key.fingerprint === deviceKeyFingerprint(this.portal.keyLabel, secret)
  }

  forgetDeviceKey(): void {
    this.secret.delete()
    this.saveConfig(null)
  }

  private saveConfig(config: string | null): void {
    this.db.transaction(() => {
      this.settings.set('olvex_monnaie_config', config, { group: 'monnaie' })
      this.syncPaymentMethod()
    })
  }

  /** Offered exactly while vouchers can be taken. */
  syncPaymentMethod(): void {
    const isActive = this.signer() !== undefined
    const method = this.methods.findBySlug(methodSlug)
    if (!method && isActive) this.db.insert(PaymentMethodsTable, newMethod)
    if (!method || method.isActive === isActive) return
    this.db.update(PaymentMethodsTable, { isActive, updatedAt: new Date() }, eq(PaymentMethodsTable.id, method.id))
  }

  request(path: string, request: { body?: unknown; seconds: number }): Promise<ServerAnswer> {
    const { accountHeader, accountKey } = this.portal
    return this.server.request(`/monnaie${path}`, { ...request, headers, ownHeaders: { [accountHeader]: accountKey } })
  }
}

const headers = [
  'Accept',
  'Content-Type',
  'X-Api-Key',
  'X-Device-Id',
  'X-App-Version',
  'X-Platform',
  'X-Product',
] as const

const newMethod = {
  name: 'Olvex Monnaie',
  slug: methodSlug,
  icon: 'coins',
  color: '#F59E0B',
  sortOrder: 90,
  isActive: true,
  isCash: false,
  requiresReference: false,
}
