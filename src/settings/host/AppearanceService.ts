/*
 * Reads and writes the look of the application in the preferences store, one entry per value.
 * Reading checks names against the known members and fills gaps with defaults, so callers get a
 * complete `Appearance`. Saving takes any part of it and then announces the change.
 */
import type { PreferencesStore } from '../../data/PreferencesStore'
import { changed } from '../../link/host/events'
import {
  type Appearance,
  AppThemeMode,
  defaultNavPrefs,
  defaultUiPrefs,
  menuTypes,
  type NavPrefs,
  TouchMode,
  type UiPrefs,
} from '../appearance'

/** The look of the application, kept on this device. What is stored and can't be read counts as never chosen. */
export class AppearanceService {
  constructor(private readonly preferences: PreferencesStore) {}

  /**
   * Each group has its own fallback: an unreadable dock size resets `navPrefs` as a whole, but
   * leaves theme, touch mode and till view alone.
   */
  read(): Appearance {
    return {
      themeMode: orDefault('light', () => this.loadThemeModePreference()),
      uiPrefs: orDefault(defaultUiPrefs, () => this.loadUiPrefsPreference()),
      navPrefs: orDefault(defaultNavPrefs, () => this.loadNavPrefs()),
      posView: orDefault('list', () => (this.preferences.getText('pos_view') === 'cards' ? 'cards' : 'list')),
    }
  }

  save({ themeMode, uiPrefs, navPrefs, posView }: Partial<Appearance>): void {
    // All values are written in one transaction, so a failure halfway doesn't leave half a look.
    // Parts not given keep what is stored.
    this.preferences.transaction(() => {
      if (themeMode) this.preferences.set('app_theme_mode', themeMode)
      if (uiPrefs) {
        this.preferences.set('ui_touch_mode', uiPrefs.touchMode)
        this.preferences.set('ui_reduced_effects', uiPrefs.reducedEffects)
      }
      if (navPrefs) {
        // Stored as a position, 0 for the sidebar and 1 for the dock, so reordering `menuTypes`
        // would change the meaning of stored values.
        this.preferences.set('nav_menu_type', menuTypes.indexOf(navPrefs.menuType))
        this.preferences.set('nav_dock_icon_size', navPrefs.dockIconSize)
        this.preferences.set('nav_dock_show_labels', navPrefs.dockShowLabels)
        this.preferences.set('nav_dock_magnification', navPrefs.dockMagnification)
      }
      if (posView) this.preferences.set('pos_view', posView)
    })
    // Announced after the transaction, when the new values can be read.
    changed('preferences')
  }

  private loadThemeModePreference(): AppThemeMode {
    return memberOf(AppThemeMode, this.preferences.getText('app_theme_mode')) ?? 'light'
  }

  private loadUiPrefsPreference(): UiPrefs {
    return {
      touchMode: memberOf(TouchMode, this.preferences.getText('ui_touch_mode')) ?? defaultUiPrefs.touchMode,
      reducedEffects: this.preferences.getFlag('ui_reduced_effects') ?? defaultUiPrefs.reducedEffects,
    }
  }

  private loadNavPrefs(): NavPrefs {
    // Doesn't look the position up in the list: 1 and 5 both give the dock, while 0, -3 and
    // nothing stored give the sidebar.
    return {
      menuType: (this.preferences.getNumber('nav_menu_type') ?? 0) > 0 ? 'dock' : 'sidebar',
      dockIconSize: this.preferences.getNumber('nav_dock_icon_size') ?? defaultNavPrefs.dockIconSize,
      dockShowLabels: this.preferences.getFlag('nav_dock_show_labels') ?? defaultNavPrefs.dockShowLabels,
      dockMagnification: this.preferences.getNumber('nav_dock_magnification') ?? defaultNavPrefs.dockMagnification,
    }
  }
}

/**
 * Names must match exactly, capitals included. `Object.hasOwn` keeps inherited names such as
 * `toString` from passing as members.
 */
function memberOf<Members extends object>(members: Members, name: string | undefined): keyof Members | undefined {
  return name !== undefined && Object.hasOwn(members, name) ? (name as keyof Members) : undefined
}

/**
 * Takes a function rather than a value, so that the reading happens inside the `try`.
 */
function orDefault<T>(otherwise: T, read: () => T): T {
  try {
    return read()
  } catch {
    return otherwise
  }
}
