import { createContext } from 'react'
import type { OvHue } from '../../ui/tokens'

/** The hue that the icons of a settings section share. */
export const SettingsHueScope = createContext<OvHue>('slate')
