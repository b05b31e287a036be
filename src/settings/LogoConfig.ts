import { readStoredRecord } from './readStoredRecord'

/** The shop's logo and the lines at the head of its tickets, stored as JSON in the setting `logo_config`. */
export interface LogoConfig {
  enabled: boolean
  originalPath: string | null
  /** The picture as printed on tickets, in Base64. */
  base64Data: string | null
  width: number
  height: number
  companyName: string | null
  companyAddress: string | null
  companyPhone: string | null
}

/** Throws when the record is unreadable. */
export function readLogoConfig(json: string): LogoConfig {
  const field = readStoredRecord(json)
  const config = {
    enabled: field('enabled', 'boolean') ?? false,
    originalPath: field('originalPath', 'string'),
    base64Data: field('base64Data', 'string'),
    width: field('width', 'number') ?? 300,
    height: field('height', 'number') ?? 100,
    companyName: field('companyName', 'string'),
    companyAddress: field('companyAddress', 'string'),
    companyPhone: field('companyPhone', 'string'),
  }
  if (!Number.isInteger(config.width) || !Number.isInteger(config.height)) throw new TypeError('Not a whole size')
  return config
}

export const withoutLogo = (config: LogoConfig): LogoConfig => ({
  ...config,
  enabled: false,
  originalPath: null,
  base64Data: null,
})
