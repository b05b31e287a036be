import type { PreferencesStore } from '../../data/PreferencesStore'
import { displayFlags } from '../../settings/appearance'
import { AppearanceService } from '../../settings/host/AppearanceService'

/** The first picture already has the chosen colours and sizes: the page is sent with them, and with the mark of its data. */
export function prepareHtml(html: string, preferences: PreferencesStore): string {
  const appearance = new AppearanceService(preferences).read()
  const { theme, density, effects } = displayFlags(appearance, false)
  const look = `data-theme="${theme}" data-density="${density}" data-effects="${effects}"`
  const shop = preferences.getText('shop_data') ?? ''
  const otherData = shop && '<script src="/otherData.js"></script>'
  const followsSystem = appearance.themeMode === 'system' ? '<script src="/systemTheme.js"></script>' : ''
  return html
    .replace('<html', `<html ${look} data-shop="${shop}" data-appearance='${JSON.stringify(appearance)}'`)
    .replace('</title>', `</title>${otherData}${followsSystem}`)
}
