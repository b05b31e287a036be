import {
  BarcodeDetector,
  type BarcodeFormat,
  type DetectedBarcode,
  prepareZXingModule,
} from 'barcode-detector/ponyfill'
// Not in package.json: it must be the version that barcode-detector brings, whose code calls it.
import wasm from 'zxing-wasm/reader/zxing_reader.wasm?url'

/** A reading of one picture: the codes in it, or why it can't be read. */
export type BarcodeReading = { codes: string[] } | { failure: string }

const formats: BarcodeFormat[] = ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'qr_code']

/** That of the browser where it reads all our formats, as on Android; else the one that comes with the page. */
async function openDetector(): Promise<BarcodeDetector> {
  const native = (globalThis as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector
  const known = (await native?.getSupportedFormats()) ?? []
  if (native && formats.every(format => known.includes(format))) return new native({ formats })
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return new BarcodeDetector({ formats })
}

const opening = openDetector()

/** An EAN-13 that begins with a zero is a UPC-A, printed and stored with 12 digits. */
function printedCode({ format, rawValue }: DetectedBarcode): string {
  const isUpc = (format === 'ean_13' || format === 'upc_a') && /^0\d{12}$/.test(rawValue)
  return isUpc ? rawValue.slice(1) : rawValue
}

async function read(picture: ImageBitmap): Promise<BarcodeReading> {
  try {
    const barcodes = await (await opening).detect(picture)
    return { codes: barcodes.map(printedCode) }
  } catch (error) {
    return { failure: (error as Error).message }
  } finally {
    picture.close()
  }
}

self.onmessage = async ({ data }: MessageEvent<ImageBitmap>) => self.postMessage(await read(data))
