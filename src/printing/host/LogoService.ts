import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join, win32 } from 'node:path'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { writeWhole } from '../../data/writeWhole'
import { Refused } from '../../link/Refused'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import { type LogoConfig, readLogoConfig, withoutLogo } from '../../settings/LogoConfig'
import { readShopInfo, type ShopInfo } from '../../settings/ShopInfo'
import { type ColourPicture, ditherForThermalPrinter, greyAt, logoSize } from '../logoPicture'
import { encodePng } from './png'

/** The logo as it prints on tickets, and the name of the picture that documents show. */
export type LogoProcessingResult = Pick<LogoConfig, 'base64Data' | 'originalPath' | 'width' | 'height'>

const processedName = 'logo_processed.png'

/** What stands at the head of the shop's tickets and documents. */
export class LogoService {
  private readonly settings: SettingsRepository
  private readonly folder: string

  constructor(
    private readonly db: AppDatabase,
    private readonly shop: ShopIdentity,
    documentsFolder: string,
  ) {
    this.settings = new SettingsRepository(db)
    this.folder = join(documentsFolder, 'logo')
  }

  /** Nothing prints with the new logo until it is saved. `source` is the same picture as a PNG file. */
  processLogoImage(picture: ColourPicture, source: Uint8Array, requestedWidth: number): LogoProcessingResult {
    const { width, height } = logoSize(picture, requestedWidth)
    if (!(width > 0 && height > 0 && picture.rgba.length === picture.width * picture.height * 4))
      throw new Refused("Format d'image non supporté")
    const dots = ditherForThermalPrinter(greyAt(picture, width, height), width, height)
    const bytes = Uint8Array.from(dots.flatMap(isBlack => Array<number>(3).fill(isBlack ? 0 : 255)))
    const processed = encodePng({ width, height, channels: 3, bytes })
    const originalPath = `logo_${Date.now()}000.png`
    mkdirSync(this.folder, { recursive: true })
    writeWhole(join(this.folder, processedName), processed)
    writeWhole(join(this.folder, originalPath), source)
    return { base64Data: processed.toString('base64'), originalPath, width, height }
  }

  /** Only what was changed: the rest may have been saved elsewhere since the page was opened. */
  save(logoChanges: Partial<LogoConfig>, infoChanges: Partial<ShopInfo>): void {
    const logo = { ...this.shop.loadLogoConfig(), ...logoChanges }
    this.saveLogoConfig(logo)
    this.saveShopInfo({ ...this.shop.loadShopInfo(), ...infoChanges })
    this.db.afterCommit(() => this.cleanLogoDirectory(logo.originalPath))
  }

  deleteLogo(): void {
    this.saveLogoConfig(withoutLogo(this.shop.loadLogoConfig()))
    this.db.afterCommit(() => this.cleanLogoDirectory(null))
  }

  /** Read back before it is kept: a record that can't be read would leave the shop without a name. */
  private saveLogoConfig(config: LogoConfig): void {
    this.settings.set('logo_config', JSON.stringify(readLogoConfig(JSON.stringify(config))))
  }

  private saveShopInfo(info: ShopInfo): void {
    this.settings.set('company_info', JSON.stringify(readShopInfo(JSON.stringify(info))), { group: 'company' })
  }

  /** Takes away the pictures of logos that were tried and not kept. */
  private cleanLogoDirectory(kept: string | null): void {
    if (!existsSync(this.folder)) return
    const names = kept ? [processedName, win32.basename(kept)] : []
    try {
      mkdirSync(this.folder, { recursive: true })
      for (const name of readdirSync(this.folder)) {
        if (name.startsWith('logo_') && !names.includes(name)) rmSync(join(this.folder, name))
      }
    } catch (error) {
      console.error(`Nettoyage du logo impossible : ${error}`)
    }
  }
}
