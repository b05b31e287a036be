/*
 * Holds the look of the page in one store and keeps it in step with the host and the document. A
 * setter changes the store first and then sends the same changes to the host, while a notice about
 * preferences makes the page read the stored look again. Either way, the subscription at the end
 * puts the resulting flags on the root element. The store is filled from that element's data as
 * the module loads, so the data must be there by then.
 */
import './themeFade.css'
import { create } from 'zustand'
import { host } from '../../link/page/host'
import { onChanged } from '../../link/page/queries'
import {
  type Appearance,
  type AppThemeMode,
  displayFlags,
  isTouchLayout,
  type MenuType,
  type NavPrefs,
  type TouchMode,
  type UiPrefs,
} from '../appearance'

/** The host sends the stored look with the page. */
const useAppearance = create<Appearance>(() => JSON.parse(document.documentElement.dataset.appearance as string))

export const useThemeMode = () => useAppearance(appearance => appearance.themeMode)
export const useUiPrefs = () => useAppearance(appearance => appearance.uiPrefs)
export const useIsTouch = () => isTouchLayout(useUiPrefs().touchMode)
export const useNavPrefs = () => useAppearance(appearance => appearance.navPrefs)
export const usePosView = () => useAppearance(appearance => appearance.posView)

/** Each of these holds at once, and on every other open page as soon as it is stored. */
export const setThemeMode = (themeMode: AppThemeMode) => save({ themeMode })
export const setTouchMode = (touchMode: TouchMode) => saveUiPrefs({ touchMode })
export const setReducedEffects = (reducedEffects: boolean) => saveUiPrefs({ reducedEffects })
export const setMenuType = (menuType: MenuType) => saveNavPrefs({ menuType })
export const setDockIconSize = (size: number) => saveNavPrefs({ dockIconSize: clamp(size, 40, 72) })
export const setDockMagnification = (factor: number) => saveNavPrefs({ dockMagnification: clamp(factor, 1, 1.8) })
export const setDockShowLabels = (dockShowLabels: boolean) => saveNavPrefs({ dockShowLabels })
export const togglePosView = () => save({ posView: useAppearance.getState().posView === 'list' ? 'cards' : 'list' })

/**
 * setState merges the top level only, so the whole group is passed on: without the spread, a new
 * touchMode would drop reducedEffects.
 */
const saveUiPrefs = (changes: Partial<UiPrefs>) =>
  save({ uiPrefs: { ...useAppearance.getState().uiPrefs, ...changes } })
const saveNavPrefs = (changes: Partial<NavPrefs>) =>
  save({ navPrefs: { ...useAppearance.getState().navPrefs, ...changes } })
const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

function save(changes: Partial<Appearance>): Promise<void> {
  // Comes before the call so that the choice shows without waiting; if the call fails, the page
  // keeps it all the same.
  useAppearance.setState(changes)
  return host.appearance.save(changes)
}

/** A choice made here while the stored look was on its way is the newer one, and is told again in its turn. */
async function readAgain(): Promise<void> {
  const known = useAppearance.getState()
  const stored = await host.appearance.read()
  // A change of the store makes a new state object, so the same object means that nothing was
  // chosen during the wait.
  if (useAppearance.getState() === known) useAppearance.setState(stored)
}

const systemDark = matchMedia('(prefers-color-scheme: dark)')

function applyThemeChanges(): void {
  const page = document.documentElement
  const flags = displayFlags(useAppearance.getState(), systemDark.matches)
  const draw = () => {
    Object.assign(page.dataset, flags)
    const systemBars = document.querySelector('meta[name=theme-color]') as HTMLMetaElement
    // Read after the flags are set, so that it is the background of the new theme.
    systemBars.content = getComputedStyle(document.body).backgroundColor
  }
  const fades = flags.theme !== page.dataset.theme && document.visibilityState === 'visible'
  // The promise rejects when the browser skips the animation; draw runs even then, so there is
  // nothing to handle.
  if (fades) document.startViewTransition(draw).ready.catch(() => undefined)
  else draw()
}

// Once at load, then at changes of the store and of the system's colour scheme.
applyThemeChanges()
useAppearance.subscribe(applyThemeChanges)
systemDark.addEventListener('change', applyThemeChanges)
onChanged(topic => {
  if (topic === 'preferences') readAgain()
})
