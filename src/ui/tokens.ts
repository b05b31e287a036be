/** What a thing means: all is well, caution, error, information, the shop's own green, nothing special. */
export type OvTone = 'ok' | 'warn' | 'err' | 'info' | 'brand' | 'neutral'

/** A colour family that tells one kind of thing from another. */
export type OvHue =
  | 'officine'
  | 'indigo'
  | 'violet'
  | 'rose'
  | 'orange'
  | 'emerald'
  | 'teal'
  | 'sky'
  | 'slate'
  | 'amber'
  | 'cyan'
  | 'lime'
  | 'fuchsia'

/** The areas of the application, each with its hue. */
export const OvDomain = {
  vente: 'officine',
  argent: 'indigo',
  catalogue: 'orange',
  sante: 'cyan',
  assurances: 'teal',
  achats: 'sky',
  clients: 'rose',
  restaurant: 'teal',
  pilotage: 'violet',
  systeme: 'slate',
} as const satisfies Record<string, OvHue>
export type OvDomain = keyof typeof OvDomain

/*
 * Every colour is a CSS value that follows the theme of the element it is set on, also when the theme changes later.
 */

/** Ink of a hue: text and icons on a light or tinted ground. */
export const paletteColor = (hue: OvHue) => `var(--hue-${hue}-ink)`

/** Tint of a hue: the pale ground. Takes a hue, not a tone. */
export const toneColor = (hue: OvHue) => `var(--hue-${hue}-tint)`

/** Solid of a hue: the saturated ground for white text. */
export const hueAccentColor = (hue: OvHue) => `var(--hue-${hue}-solid)`

/** Ink of a tone. */
export const toneColorPair = (tone: OvTone) => `var(--tone-${tone}-ink)`

/** Tint of a tone. */
export const toneBackgroundColor = (tone: OvTone) => `var(--tone-${tone}-tint)`

/** Solid of a tone. */
export const toneSolidColor = (tone: OvTone) => `var(--tone-${tone}-solid)`

/** A colour of one screen that no token has. Both are CSS colours: alpha comes last (#rrggbbaa). */
export const themedColor = (light: string, dark: string) => `light-dark(${light}, ${dark})`

/** Ink, tint and solid of a component that takes both: the tone's when there is one, else the hue's. */
export function accentColors(hue: OvHue, tone?: OvTone) {
  return tone
    ? { ink: toneColorPair(tone), tint: toneBackgroundColor(tone), solid: toneSolidColor(tone) }
    : { ink: paletteColor(hue), tint: toneColor(hue), solid: hueAccentColor(hue) }
}
