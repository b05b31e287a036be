import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { extname, join } from 'node:path'
import { writeWhole } from '../../data/writeWhole'
import type { HostFile } from '../../link/host/HostFile'
import { Refused } from '../../link/Refused'
import { isHttpUrl } from '../isHttpUrl'

const folderName = 'product_images'

const imageTypes: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
}

/** The photos of products: image files in one folder, outside of which nothing is ever read or deleted. */
export class ProductPhotos {
  private readonly productImagesDir: string

  constructor(supportFolder: string) {
    this.productImagesDir = join(supportFolder, folderName)
  }

  /** Answers what the product's row says of the photo. */
  store(photo: Uint8Array): string {
    if (!isJpeg(photo)) throw new Refused("Format d'image non reconnu. Utilisez une photo JPG ou PNG.")
    const name = `${randomUUID()}.jpg`
    mkdirSync(this.productImagesDir, { recursive: true })
    writeWhole(join(this.productImagesDir, name), photo, { flush: true })
    return `${folderName}/${name}`
  }

  /**
   * What a row says may come from another device or an older version, with any path before the name:
   * the file is looked for here, whatever the path.
   */
  resolveProductImagePath(stored: string | null): HostFile | undefined {
    if (!stored || isHttpUrl(stored)) return undefined
    const name = stored.split(/[\\/]/).at(-1) as string
    const type = imageTypes[extname(name).toLowerCase()]
    return type ? { path: join(this.productImagesDir, name), type } : undefined
  }

  /** The product is saved by now: a photo that can't be deleted only takes up room. */
  deleteProductPhoto(stored: string | null): void {
    const file = this.resolveProductImagePath(stored)
    try {
      if (file) rmSync(file.path, { force: true })
    } catch (error) {
      console.error('Suppression photo produit impossible:', error)
    }
  }
}

function isJpeg(photo: Uint8Array): boolean {
  return photo[0] === 0xff && photo[1] === 0xd8 && photo[2] === 0xff
}
