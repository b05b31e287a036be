/*
 * Checks that the look of the application survives storing and reading, falls back to usual
 * values, and reaches the HTML of the page. Each test works on a preferences store opened before
 * it and closed after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { prepareHtml } from '../../app/host/prepareHtml'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { defaultNavPrefs, defaultUiPrefs } from '../appearance'
import { AppearanceService } from './AppearanceService'

let preferences: PreferencesStore

beforeEach(() => {
  preferences = new PreferencesStore(testFolder())
})
afterEach(() => preferences.close())

test('what was never chosen, or is stored in a way that nobody understands, has its usual value', () => {
  const appearance = new AppearanceService(preferences)
  const usual = { themeMode: 'light', uiPrefs: defaultUiPrefs, navPrefs: defaultNavPrefs, posView: 'list' }
  expect(appearance.read()).toEqual(usual)

  // The capital makes 'Dark' an unknown name. 'mouse' is valid, yet the text 'true' is no readable
  // flag and takes the whole `uiPrefs` group back to its defaults. A menu type of -3 counts as the
  // sidebar.
  preferences.set('app_theme_mode', 'Dark')
  preferences.set('ui_touch_mode', 'mouse')
  preferences.set('ui_reduced_effects', 'true')
  preferences.set('nav_menu_type', -3)
  expect(appearance.read()).toEqual(usual)

  // Beyond the end of `menuTypes`, but any positive number means the dock.
  preferences.set('nav_menu_type', 5)
  expect(appearance.read().navPrefs.menuType).toBe('dock')
})

test('the page is sent with the chosen look', () => {
  const html = '<!doctype html><html lang="fr"><head><title>Korvalo</title></head></html>'
  const appearance = new AppearanceService(preferences)
  appearance.save({ themeMode: 'dark', uiPrefs: { touchMode: 'mouse', reducedEffects: true } })
  expect(prepareHtml(html, preferences)).toContain('data-theme="dark" data-density="pointer" data-effects="reduced"')

  // The server can't know what the device prefers, so a script in the page has to settle the
  // theme.
  appearance.save({ themeMode: 'system' })
  expect(prepareHtml(html, preferences)).toContain('<script src="/systemTheme.js">')
})
