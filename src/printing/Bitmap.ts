/** A picture of black and white dots. */
export interface Bitmap {
  width: number
  height: number
  isBlack: (x: number, y: number) => boolean
}
