/*
 * Turns raw pixels into a PNG file and back, using only zlib for compression and checksums. Both
 * directions share `predicted`: the encoder stores each byte's difference from its prediction, and
 * the decoder adds the same prediction back. The encoder uses the Paeth filter for all rows, while
 * the decoder follows the filter named at the start of each row.
 */
import { crc32, deflateSync, inflateSync } from 'node:zlib'

/** Colours as they follow each other: `channels` bytes for each pixel, row after row. */
export interface Pixels {
  width: number
  height: number
  channels: number
  bytes: Uint8Array
}

const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
const paeth = 4
/** Channels by colour type: grey, colours, grey and colours with opacity. */
const colourTypes = [1, undefined, 3, undefined, 2, undefined, 4]

export function encodePng({ width, height, channels, bytes }: Pixels): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // Eight bits a channel, then the colour type, which is the place in the list: 3 channels give 2.
  // The three bytes left at zero stand for the standard compression and filtering, and no
  // interlacing.
  header.set([8, colourTypes.indexOf(channels)], 8)
  const stride = width * channels
  const rows = Array.from({ length: height }, (_, y) => {
    const row = Buffer.alloc(1 + stride, paeth)
    // Storing keeps the low 8 bits, so a negative difference survives: 10 - 250 becomes 16, and in
    // decoding 16 + 250 = 266 becomes 10 again.
    for (let x = 0; x < stride; x++) row[x + 1] = bytes[y * stride + x]! - predicted(bytes, x, y, stride, channels)
    return row
  })
  const data = deflateSync(Buffer.concat(rows), { level: 6 })
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', data), chunk('IEND')])
}

function chunk(name: string, data = Buffer.alloc(0)): Buffer {
  // The checksum covers name and data, but not the length.
  const [length, sum, named] = [Buffer.alloc(4), Buffer.alloc(4), Buffer.concat([Buffer.from(name), data])]
  length.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, sum])
}

/** Reads pictures of 8 bits a channel, without a palette. Throws for any other. */
export function decodePng(file: Buffer): Pixels {
  const chunks = chunksOf(file)
  const header = chunks.find(({ name }) => name === 'IHDR')!.data
  const [width, height, channels] = [header.readUInt32BE(0), header.readUInt32BE(4), colourTypes[header[9]!]]
  if (header[8] !== 8 || !channels || header[12] !== 0) throw new Error('Not a picture of a known kind')
  // The parts form a single compressed stream, so they are joined before inflating.
  const data = inflateSync(Buffer.concat(chunks.filter(({ name }) => name === 'IDAT').map(({ data }) => data)))
  const stride = width * channels
  const bytes = new Uint8Array(stride * height)
  // Each row has one byte more than its pixels, for its filter.
  if (data.length < bytes.length + height) throw new Error('Not a whole picture')
  for (let y = 0; y < height; y++) {
    // Rows are restored from the top and from the left, because predictions read bytes already
    // restored in `bytes`.
    const filter = data[y * (stride + 1)]!
    for (let x = 0; x < stride; x++)
      bytes[y * stride + x] = data[y * (stride + 1) + 1 + x]! + predicted(bytes, x, y, stride, channels, filter)
  }
  return { width, height, channels, bytes }
}

function chunksOf(file: Buffer) {
  if (!file.subarray(0, 8).equals(signature)) throw new Error('Not a PNG picture')
  const chunks: { name: string; data: Buffer }[] = []
  for (let place = 8; place < file.length; ) {
    const length = file.readUInt32BE(place)
    const [name, data] = [file.toString('latin1', place + 4, place + 8), file.subarray(place + 8, place + 8 + length)]
    chunks.push({ name, data })
    // Length, name and checksum take 4 bytes each around the data.
    place += 12 + length
  }
  return chunks
}

/** What a byte is expected to be from those at its left and above: only the difference is stored. */
function predicted(bytes: Uint8Array, x: number, y: number, stride: number, channels: number, filter = paeth): number {
  // Neighbours outside the picture count as 0. Left means the same channel of the previous pixel,
  // hence `channels` bytes back.
  const at = (left: number, up: number) => (x < left || y < up ? 0 : bytes[(y - up) * stride + x - left]!)
  const [left, above] = [at(channels, 0), at(0, 1)]
  if (filter === 1) return left
  if (filter === 2) return above
  if (filter === 3) return (left + above) >> 1
  return filter === paeth ? nearest(left, above, at(channels, 1)) : 0
}

/**
 * Picks the neighbour closest to left + above - corner. With 10, 20 and 12 that is 18, at
 * distances 8, 2 and 6, so 20 is chosen. Ties go to left, then above; another order would garble
 * pictures.
 */
function nearest(left: number, above: number, corner: number): number {
  const [toLeft, toAbove] = [Math.abs(above - corner), Math.abs(left - corner)]
  const toCorner = Math.abs(left + above - 2 * corner)
  if (toLeft <= toAbove && toLeft <= toCorner) return left
  return toAbove <= toCorner ? above : corner
}
