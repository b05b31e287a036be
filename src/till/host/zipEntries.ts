import { open } from 'node:fs/promises'

export interface ZipEntry {
  isDeflated: boolean
  /** CRC-32 of what it holds. */
  checksum: number
  /** Where it lies in the file, packed as it is. */
  start: number
  length: number
}

const directoryEndMark = Buffer.from('PK\x05\x06')
const longestDirectoryEnd = 22 + 0xffff

/** What lies in a ZIP file, by name: read from the directory at its end, however large the file is. */
export async function zipEntries(path: string): Promise<Map<string, ZipEntry>> {
  const file = await open(path)
  const read = async (start: number, length: number) => {
    const { buffer } = await file.read(Buffer.alloc(length), 0, length, start)
    return buffer
  }
  try {
    const { size } = await file.stat()
    const tail = await read(Math.max(0, size - longestDirectoryEnd), Math.min(size, longestDirectoryEnd))
    const end = tail.lastIndexOf(directoryEndMark)
    if (end < 0) throw new Error("ce n'est pas un fichier ZIP")
    let directory = await read(tail.readUInt32LE(end + 16), tail.readUInt32LE(end + 12))
    const entries = new Map<string, ZipEntry>()
    while (directory.length > 0) {
      const nameEnd = 46 + directory.readUInt16LE(28)
      const headerAt = directory.readUInt32LE(42)
      const header = await read(headerAt, 30)
      entries.set(directory.toString('utf8', 46, nameEnd), {
        isDeflated: directory.readUInt16LE(10) === 8,
        checksum: directory.readUInt32LE(16),
        start: headerAt + 30 + header.readUInt16LE(26) + header.readUInt16LE(28),
        length: directory.readUInt32LE(20),
      })
      directory = directory.subarray(nameEnd + directory.readUInt16LE(30) + directory.readUInt16LE(32))
    }
    return entries
  } finally {
    await file.close()
  }
}
