/*
 * Lays out the choices about the look of the app, each showing a value of the shared appearance
 * store and handing a change straight to one of its setters. The section keeps no state: a setter
 * updates the store, and the hooks then draw the section again. The settings of the dock stand
 * last and are there only while the dock is the chosen menu.
 */
import {
  Component,
  Hand,
  Layers,
  Maximize2,
  MessageSquare,
  Moon,
  Mouse,
  PanelBottom,
  PanelLeft,
  Sun,
  SunMoon,
  TabletSmartphone,
  ZoomIn,
} from 'lucide-react'
import { roundHalfAway } from '../../common/roundHalfAway'
import { openPage } from '../../ui/navigation'
import { AppThemeMode, type MenuType, TouchMode } from '../appearance'
import {
  setDockIconSize,
  setDockMagnification,
  setDockShowLabels,
  setMenuType,
  setReducedEffects,
  setThemeMode,
  setTouchMode,
  useNavPrefs,
  useThemeMode,
  useUiPrefs,
} from './appearance'
import { type Choice, SettingsChoiceRow } from './SettingsChoiceRow'
import { SettingsGroup } from './SettingsGroup'
import { SettingsLinkTile } from './SettingsLinkTile'
import { SettingsSliderTile } from './SettingsSliderTile'
import { SettingsSwitchTile } from './SettingsSwitchTile'

/**
 * AppThemeMode is imported both as a type and as a value: it limits what can be chosen here and
 * also supplies the titles. TouchMode serves the sizes below in the same way, while MenuType is a
 * type only, so the menus spell out their titles.
 */
const themes: Choice<AppThemeMode>[] = [
  { value: 'light', icon: Sun, title: AppThemeMode.light, subtitle: 'Fond clair' },
  { value: 'dark', icon: Moon, title: AppThemeMode.dark, subtitle: 'Fond sombre' },
  { value: 'system', icon: SunMoon, title: AppThemeMode.system, subtitle: "Suit l'appareil" },
]

/**
 * SettingsChoiceRow has column layouts for two or three choices; with another number the cards
 * would stay in one column.
 */
const menus: Choice<MenuType>[] = [
  { value: 'sidebar', icon: PanelLeft, title: 'Barre latérale', subtitle: 'Menu complet sur le côté gauche' },
  { value: 'dock', icon: PanelBottom, title: 'Dock', subtitle: "Barre d'icônes flottante en bas" },
]

const sizes: Choice<TouchMode>[] = [
  { value: 'auto', icon: TabletSmartphone, title: TouchMode.auto, subtitle: 'Tactile sur cet appareil' },
  { value: 'touch', icon: Hand, title: TouchMode.touch, subtitle: 'Boutons de 48 px, pour le doigt' },
  { value: 'mouse', icon: Mouse, title: TouchMode.mouse, subtitle: 'Boutons de 40 px, plus compacts' },
]

export function AppearanceSection() {
  const { touchMode, reducedEffects } = useUiPrefs()
  const { menuType } = useNavPrefs()
  return (
    <>
      <SettingsGroup title="Thème">
        <SettingsChoiceRow choices={themes} selected={useThemeMode()} onChange={setThemeMode} />
      </SettingsGroup>
      <SettingsGroup title="Style du menu">
        <SettingsChoiceRow choices={menus} selected={menuType} onChange={setMenuType} />
      </SettingsGroup>
      <SettingsGroup title="Taille des commandes">
        <SettingsChoiceRow choices={sizes} selected={touchMode} onChange={setTouchMode} />
      </SettingsGroup>
      <SettingsGroup title="Effets visuels">
        <SettingsSwitchTile
          icon={Layers}
          title="Effets réduits"
          subtitle="Remplace le flou du verre par des surfaces pleines. Conseillé sur les tablettes modestes."
          value={reducedEffects}
          onChange={setReducedEffects}
        />
      </SettingsGroup>
      <SettingsGroup title="Nouvelle interface">
        <SettingsLinkTile
          icon={Component}
          title="Planche de composants"
          subtitle="Boutons, cases, champs et couleurs de la refonte, dans tous leurs états"
          action={() => openPage('/design')}
        />
      </SettingsGroup>
      {menuType === 'dock' && <DockSettings />}
    </>
  )
}

/**
 * The bounds of the two sliders, 40 to 72 and 1 to 1.8, are those to which setDockIconSize and
 * setDockMagnification clamp. Change them in both places, or a slider offers values that the store
 * then cuts.
 */
function DockSettings() {
  const { dockIconSize, dockMagnification, dockShowLabels } = useNavPrefs()
  // The growth over the normal size, in percent: a factor of 1.3 gives 30. The rounding also
  // removes floating-point remainders, as 1.3 - 1 is not exactly 0.3. At a factor of 1 the label
  // says that it is off instead.
  const growth = roundHalfAway((dockMagnification - 1) * 100)
  return (
    <SettingsGroup title="Dock">
      <SettingsSliderTile
        icon={Maximize2}
        title="Taille des icônes"
        value={dockIconSize}
        min={40}
        max={72}
        valueLabel={`${roundHalfAway(dockIconSize)} px`}
        onChange={setDockIconSize}
      />
      <SettingsSliderTile
        icon={ZoomIn}
        title="Agrandissement au survol"
        value={dockMagnification}
        min={1}
        max={1.8}
        valueLabel={dockMagnification <= 1 ? 'Désactivé' : `+${growth} %`}
        onChange={setDockMagnification}
      />
      <SettingsSwitchTile
        icon={MessageSquare}
        title="Afficher le nom au survol"
        subtitle="Une info-bulle indique le nom de chaque icône"
        value={dockShowLabels}
        onChange={setDockShowLabels}
      />
    </SettingsGroup>
  )
}
