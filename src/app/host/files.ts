import type { Services } from './services'

export interface HostFile {
  path: string
  type: string
}

/** The files that a page may read, by kind: `/files/<kind>/<id>`. A route answers the file of an id, never of a path. */
export function fileRoutes(services: Services): Record<string, (id: string) => HostFile | undefined> {
  return { 'product-photos': services.products.photoFile }
}
