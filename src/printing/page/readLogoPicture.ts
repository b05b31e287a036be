import { Refused } from '../../link/Refused'
import type { ColourPicture } from '../logoPicture'

const [widest, highest] = [800, 400]

/** The picture for the printer, and as a file that every document can show. */
export async function readLogoPicture(file: File): Promise<{ picture: ColourPicture; source: Uint8Array }> {
  const whole = await createImageBitmap(file).catch(() => {
    throw new Refused("Format d'image non supporté")
  })
  const scale = Math.min(1, widest / whole.width, highest / whole.height)
  const width = Math.max(1, Math.round(whole.width * scale))
  const height = Math.max(1, Math.round(whole.height * scale))
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  context.imageSmoothingQuality = 'high'
  context.drawImage(whole, 0, 0, width, height)
  const source = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
  const resized = { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' } as const
  const bitmap = await createImageBitmap(file, { premultiplyAlpha: 'none', ...resized })
  return { picture: { width, height, rgba: coloursOf(bitmap) }, source }
}

/** A canvas for drawing makes every transparent dot black: the memory of the graphics card keeps its colour. */
function coloursOf(bitmap: ImageBitmap): Uint8Array {
  const graphics = new OffscreenCanvas(1, 1).getContext('webgl')
  if (!graphics) return coloursOnPaper(bitmap)
  const { TEXTURE_2D, FRAMEBUFFER, COLOR_ATTACHMENT0, RGBA, UNSIGNED_BYTE } = graphics
  const texture = graphics.createTexture()
  graphics.bindTexture(TEXTURE_2D, texture)
  graphics.texImage2D(TEXTURE_2D, 0, RGBA, RGBA, UNSIGNED_BYTE, bitmap)
  graphics.bindFramebuffer(FRAMEBUFFER, graphics.createFramebuffer())
  graphics.framebufferTexture2D(FRAMEBUFFER, COLOR_ATTACHMENT0, TEXTURE_2D, texture, 0)
  const rgba = new Uint8Array(bitmap.width * bitmap.height * 4)
  graphics.readPixels(0, 0, bitmap.width, bitmap.height, RGBA, UNSIGNED_BYTE, rgba)
  return rgba
}

/** For a till without a graphics card: what is transparent is as white as the paper. */
function coloursOnPaper(bitmap: ImageBitmap): Uint8Array {
  const { width, height } = bitmap
  const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  context.drawImage(bitmap, 0, 0)
  return new Uint8Array(context.getImageData(0, 0, width, height).data.buffer)
}
