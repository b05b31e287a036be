import { ProductPhotos } from '../../catalog/host/ProductPhotos'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { HostFile } from '../../link/host/HostFile'
import { offeredFile } from '../../link/host/offeredFiles'
import type { Shop } from './openShop'

export type FileRoutes = Record<string, (id: string) => HostFile | undefined>

/** The files that a page may read, by kind: `/files/<kind>/<id>`. A route answers the file of an id, never of a path. */
export function fileRoutes({ db, config, documents }: Shop): FileRoutes {
  const products = new ProductRepository(db)
  const photos = new ProductPhotos(config.support)
  return {
    'product-photos': id => photos.resolveProductImagePath(products.productRowById(Number(id))?.image ?? null),
    documents: id => documents.fileOf(id),
    offered: offeredFile,
  }
}
