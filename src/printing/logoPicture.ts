import { roundHalfAway } from '../common/roundHalfAway'

/** A picture as colours that follow each other: red, green, blue and opacity of each dot, row after row. */
export interface ColourPicture {
  width: number
  height: number
  rgba: Uint8Array
}

/** That can be asked for, in dots. */
export const [narrowest, widest] = [50, 576]
const highest = 200

/** In dots of the printer. A tall logo ends narrower than was asked for, never wider. */
export function logoSize({ width, height }: Pick<ColourPicture, 'width' | 'height'>, requestedWidth: number) {
  const ratio = width / height
  const fitting = Math.min(widest, Math.max(narrowest, requestedWidth))
  const itsHeight = roundHalfAway(fitting / ratio)
  return itsHeight > highest
    ? { width: roundHalfAway(ratio * highest), height: highest }
    : { width: fitting, height: itsHeight }
}

/** How light each dot of the picture is at another size, from 0 to 255. Opacity doesn't count. */
export function greyAt(picture: ColourPicture, width: number, height: number): Uint8Array {
  const grey = new Uint8Array(width * height)
  for (let y = 0; y < height; y++) {
    const row = between(y, height, picture.height)
    for (let x = 0; x < width; x++) {
      const column = between(x, width, picture.width)
      const channel = (of: number) => {
        const at = (x: number, y: number) => picture.rgba[(y * picture.width + x) * 4 + of]!
        const mixed = (y: number) => mix(at(column.before, y), at(column.after, y), column.part)
        return Math.round(mix(mixed(row.before), mixed(row.after), row.part))
      }
      grey[y * width + x] = Math.round(luminance(channel(0), channel(1), channel(2)))
    }
  }
  return grey
}

const mix = (before: number, after: number, part: number) => before + (after - before) * part
const luminance = (red: number, green: number, blue: number) => 0.299 * red + 0.587 * green + 0.114 * blue

/** Between which dots of the old size a dot of the new one lies. */
function between(place: number, length: number, oldLength: number) {
  const old = Math.min(oldLength - 1, Math.max(0, ((place + 0.5) * oldLength) / length - 0.5))
  const before = Math.floor(old)
  return { before, after: Math.min(oldLength - 1, before + 1), part: old - before }
}

/** Black dots on white, as dense as the picture is dark: what a dot is too dark or too light by goes to its neighbours. */
export function ditherForThermalPrinter(grey: Uint8Array, width: number, height: number): boolean[] {
  const light = Float64Array.from(grey, value => luminance(value, value, value))
  return Array.from(light, (_, index) => {
    const [x, y] = [index % width, Math.floor(index / width)]
    const isBlack = light[index]! < 128
    const error = light[index]! - (isBlack ? 0 : 255)
    const pass = (dx: number, dy: number, share: number) => {
      if (x + dx >= 0 && x + dx < width && y + dy < height) light[index + dy * width + dx]! += (error * share) / 16
    }
    pass(1, 0, 7)
    pass(-1, 1, 3)
    pass(0, 1, 5)
    pass(1, 1, 1)
    return isBlack
  })
}
