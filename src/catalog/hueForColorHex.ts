import type { OvHue } from '../ui/tokens'

/** Where each hue stands on the colour wheel, in degrees. */
const angles: [OvHue, number][] = [
  ['orange', 25],
  ['amber', 42],
  ['lime', 85],
  ['emerald', 155],
  ['teal', 172],
  ['cyan', 190],
  ['sky', 205],
  ['indigo', 240],
  ['violet', 265],
  ['fuchsia', 292],
  ['rose', 330],
]

/** The hue in which a category is drawn, from its stored colour: "#f97316" gives orange. */
export function hueForColorHex(color: string | null | undefined): OvHue {
  const digits = color?.replace('#', '') ?? ''
  return /^[0-9a-f]+$/i.test(digits) ? nearestHue(Number.parseInt(digits, 16) & 0xffffff) : 'slate'
}

/** Takes a colour of 24 bits: red, green, blue. Greyish ones are slate. */
function nearestHue(color: number): OvHue {
  const { hue, saturation } = hueAndSaturation(color)
  if (saturation < 0.18) return 'slate'
  const distance = (angle: number) => Math.min(Math.abs(hue - angle), 360 - Math.abs(hue - angle))
  return angles.reduce((nearest, entry) => (distance(entry[1]) < distance(nearest[1]) ? entry : nearest))[0]
}

function hueAndSaturation(color: number): { hue: number; saturation: number } {
  const [red, green, blue] = [color >> 16, (color >> 8) & 255, color & 255].map(part => part / 255) as [
    number,
    number,
    number,
  ]
  const strongest = Math.max(red, green, blue)
  const spread = strongest - Math.min(red, green, blue)
  if (spread === 0) return { hue: 0, saturation: 0 }
  const lightness = strongest - spread / 2
  const sixth =
    strongest === red
      ? ((green - blue) / spread + 6) % 6
      : strongest === green
        ? (blue - red) / spread + 2
        : (red - green) / spread + 4
  return { hue: sixth * 60, saturation: spread / (1 - Math.abs(2 * lightness - 1)) }
}
