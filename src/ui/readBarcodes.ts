import type { BarcodeReading } from './barcodeWorker'

const interval = 250

/** Reads the picture of a video four times a second, off the screen's thread, until the function it answers is called. */
export function readBarcodes(video: HTMLVideoElement, onReading: (reading: BarcodeReading) => void): () => void {
  const worker = new Worker(new URL('./barcodeWorker.ts', import.meta.url), { type: 'module' })
  let isReading = false

  async function read() {
    if (isReading || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return
    // A camera that is just starting or stopping may have none.
    const picture = await createImageBitmap(video).catch(() => undefined)
    if (!picture) return
    isReading = true
    worker.postMessage(picture, [picture])
  }
  worker.onmessage = ({ data }: MessageEvent<BarcodeReading>) => {
    isReading = false
    onReading(data)
  }
  const timer = setInterval(read, interval)

  return () => {
    clearInterval(timer)
    worker.terminate()
  }
}
