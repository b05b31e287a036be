import type { PreferencesStore } from './PreferencesStore'

/** The first picture already has the chosen colours and sizes: the page is sent with them. */
export function prepareHtml(html: string, _preferences: PreferencesStore): string {
  return html
}
