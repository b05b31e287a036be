/*
 * Lays out the groups of sample components on one page, with two switches for theme and density
 * above them. The switches write to the root element's data attributes, so a choice affects the
 * whole document and not just this page. Buttons and choices are drawn at once; the other groups
 * wait in `BelowWindow` for a deferred render.
 */
import { Moon, Mouse, Pointer, Sun } from 'lucide-react'
import { useEffect, useState } from 'react'
import { BelowWindow } from './BelowWindow'
import { GalleryButtons } from './gallery/GalleryButtons'
import { GalleryChips } from './gallery/GalleryChips'
import { GalleryChoices } from './gallery/GalleryChoices'
import { GalleryFields } from './gallery/GalleryFields'
import { GalleryFigures } from './gallery/GalleryFigures'
import { GalleryLists } from './gallery/GalleryLists'
import { GallerySurfaces } from './gallery/GallerySurfaces'
import { GalleryTill } from './gallery/GalleryTill'
import { GalleryWindows } from './gallery/GalleryWindows'
import { OvPageScaffold } from './OvPageScaffold'
import { OvSegmentedControl } from './OvSegmentedControl'

/**
 * The live dataset of the root element: assigning `look.theme` sets its `data-theme` attribute at
 * once.
 */
const look = document.documentElement.dataset

/** The components in all their states: the place to judge them. */
export function DesignGalleryScreen() {
  return (
    <OvPageScaffold title="Planche de composants" backRoute="/settings">
      <div className="px-6 pt-5 pb-10">
        <div className="mb-4 flex items-center gap-3">
          <p className="flex-1 text-secondary">
            Une seule bibliothèque : chaque pièce existe une fois, avec tous ses états.
          </p>
          <ThemeChoice />
          <DensityChoice />
        </div>
        <GalleryButtons />
        <GalleryChoices />
        <BelowWindow>
          <GalleryFields />
          <GalleryChips />
          <GalleryTill />
          <GallerySurfaces />
          <GalleryLists />
          <GalleryFigures />
          <GalleryWindows />
        </BelowWindow>
      </div>
    </OvPageScaffold>
  )
}

/** Holds as long as the board is open. */
function ThemeChoice() {
  // Starts from the attribute, so the switch shows the theme in force and the first write changes
  // nothing.
  const [theme, setTheme] = useState(look.theme)
  useEffect(() => {
    // Read once on opening, before the effect below writes a choice, so that leaving restores the
    // theme found on entry, however often it was switched.
    const before = look.theme
    return () => {
      look.theme = before
    }
  }, [])
  useEffect(() => {
    look.theme = theme
  }, [theme])
  return (
    <OvSegmentedControl
      label="Thème"
      segments={[
        { value: 'light', label: 'Clair', icon: Sun },
        { value: 'dark', label: 'Sombre', icon: Moon },
      ]}
      selected={theme}
      onChange={setTheme}
    />
  )
}

/** Goes on holding when the board is left, until the interface settings change. */
function DensityChoice() {
  const [density, setDensity] = useState(look.density)
  // Has no clean-up, so leaving the page does not undo the choice.
  useEffect(() => {
    look.density = density
  }, [density])
  return (
    <OvSegmentedControl
      label="Densité"
      segments={[
        { value: 'pointer', label: 'Souris', icon: Mouse },
        { value: 'touch', label: 'Tactile', icon: Pointer },
      ]}
      selected={density}
      onChange={setDensity}
    />
  )
}
