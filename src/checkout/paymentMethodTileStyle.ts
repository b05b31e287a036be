import type { PaymentMethod } from '../data/db/tables'

const emerald = '#059669'
const slate = '#475569'
const white = '#ffffff'
const nearBlack = '#101510'

/** The colours of the icon: customers know the mobile services by theirs. */
export function paymentMethodTileStyle({ icon, color, isCash }: PaymentMethod) {
  if (isCash) return { iconGround: emerald, iconColor: white }
  const own = /^#?([0-9a-f]{6})$/i.exec(color)?.[1]
  if (!own || ['credit-card', 'building', 'file-text'].includes(icon ?? ''))
    return { iconGround: slate, iconColor: white }
  return { iconGround: `#${own}`, iconColor: 1.05 / (luminance(own) + 0.05) >= 3 ? white : nearBlack }
}

/** Of a colour of six hexadecimal digits, from 0 for black to 1 for white. */
function luminance(color: string): number {
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map(place => {
    const part = Number.parseInt(color.slice(place, place + 2), 16) / 255
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
