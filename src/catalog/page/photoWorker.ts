/** A picture as a small JPEG at a `data:` address; null when it is no picture. */
export type CompressedPhoto = string | null

const longestSide = 800

/** Of workers alone. */
declare const FileReaderSync: new () => { readAsDataURL(file: Blob): string }

async function compressProductPhoto(file: File): Promise<CompressedPhoto> {
  // Upright, as the camera says.
  const picture = await createImageBitmap(file).catch(() => null)
  if (!picture) return null
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const side = (length: number) => Math.max(1, Math.round(length * scale))
  const canvas = new OffscreenCanvas(side(picture.width), side(picture.height))
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  // A JPEG knows no transparency.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return new FileReaderSync().readAsDataURL(await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 }))
}

self.onmessage = async ({ data }: MessageEvent<File>) => self.postMessage(await compressProductPhoto(data))
