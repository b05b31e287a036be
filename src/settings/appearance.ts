/** How the application looks on this device, for whoever uses it. */
export interface Appearance {
  themeMode: AppThemeMode
  uiPrefs: UiPrefs
  navPrefs: NavPrefs
  posView: PosView
}

/** How the till shows the articles. */
export type PosView = 'cards' | 'list'

export const AppThemeMode = { light: 'Clair', dark: 'Sombre', system: 'Système' }
export type AppThemeMode = keyof typeof AppThemeMode

export const TouchMode = { auto: 'Automatique', touch: 'Tactile', mouse: 'Souris' }
export type TouchMode = keyof typeof TouchMode

/** The application runs on a tablet, so the automatic choice means sizes for the finger. */
export const isTouchLayout = (mode: TouchMode) => mode !== 'mouse'

export interface UiPrefs {
  touchMode: TouchMode
  /** Solid surfaces in place of blurred glass. */
  reducedEffects: boolean
}

/** Stored by their place in this list. */
export const menuTypes = ['sidebar', 'dock'] as const
export type MenuType = (typeof menuTypes)[number]

export interface NavPrefs {
  menuType: MenuType
  dockIconSize: number
  dockShowLabels: boolean
  dockMagnification: number
}

export const defaultUiPrefs: UiPrefs = { touchMode: 'auto', reducedEffects: false }
export const defaultNavPrefs: NavPrefs = {
  menuType: 'sidebar',
  dockIconSize: 44,
  dockShowLabels: true,
  dockMagnification: 1.3,
}

/** The look as the style sheet knows it: the `data-` attributes of the document. */
export function displayFlags({ themeMode, uiPrefs }: Appearance, prefersDark: boolean) {
  const isDark = themeMode === 'system' ? prefersDark : themeMode === 'dark'
  return {
    theme: isDark ? 'dark' : 'light',
    density: isTouchLayout(uiPrefs.touchMode) ? 'touch' : 'pointer',
    effects: uiPrefs.reducedEffects ? 'reduced' : 'full',
  }
}
