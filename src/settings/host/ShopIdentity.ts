import { existsSync, readFileSync } from 'node:fs'
import { join, win32 } from 'node:path'
import { type LogoConfig, readLogoConfig } from '../LogoConfig'
import { readShopInfo, type ShopInfo } from '../ShopInfo'
import type { SettingsRepository } from './SettingsRepository'

/** What opens every printed or exported document. */
export interface DocumentHeader {
  name: string
  address: string | null
  phone: string | null
  logo: Uint8Array | null
  shopInfo: ShopInfo
}

/** Who the shop is on its documents. Read anew for each of them, and never in their way: what can't be read is left out. */
export class ShopIdentity {
  constructor(
    private readonly settings: SettingsRepository,
    private readonly documentsFolder: string,
  ) {}

  loadLogoConfig(): LogoConfig {
    try {
      return readLogoConfig(this.settings.get('logo_config') || '{}')
    } catch (error) {
      console.error(`Erreur chargement config logo: ${error}`)
      return readLogoConfig('{}')
    }
  }

  loadShopInfo(): ShopInfo {
    try {
      return readShopInfo(this.settings.get('company_info') || '{}')
    } catch {
      return readShopInfo('{}')
    }
  }

  loadDocumentHeader(): DocumentHeader {
    const config = this.loadLogoConfig()
    return {
      name: config.companyName?.trim() || 'Korvalo',
      address: config.companyAddress,
      phone: config.companyPhone,
      logo: config.enabled ? this.logoOf(config) : null,
      shopInfo: this.loadShopInfo(),
    }
  }

  /** The picture as it was chosen; when it is gone, or of a kind that documents can't show, the one of the tickets. */
  private logoOf({ originalPath, base64Data }: LogoConfig): Uint8Array | null {
    try {
      const file = originalPath && this.logoFile(originalPath)
      const chosen = file && existsSync(file) ? readFileSync(file) : undefined
      if (chosen && isPngOrJpeg(chosen)) return chosen
      return base64Data ? Buffer.from(base64Data, 'base64') : null
    } catch {
      return null
    }
  }

  /**
   * Only the name counts: logos lie in one folder, which the data of another till or an older one calls otherwise,
   * and a stored path must not open any other file.
   */
  private logoFile(path: string): string {
    return join(this.documentsFolder, 'logo', win32.basename(path))
  }
}

const isPngOrJpeg = (file: Buffer) => /^(89504e47|ffd8ff)/.test(file.toString('hex', 0, 4))
