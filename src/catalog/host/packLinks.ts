import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { type ProductPack, ProductPacksTable } from '../../data/db/tables'

/** Says that a product comes out of a box, `factor` of them. */
export type PackLink = Pick<ProductPack, 'id' | 'parentId' | 'productId' | 'factor'>

const mostLinksClimbed = 5

/** The links of these products and of all that they come out of, by product. */
export function linksAbove(db: AppDatabase, productIds: number[]): Map<number, PackLink> {
  const links = db.all<PackLink>(sql`
    with recursive links as (
      select id, parent_id, product_id, factor from ${ProductPacksTable} where product_id ${amongIds(productIds)}
      union
      select above.id, above.parent_id, above.product_id, above.factor
      from ${ProductPacksTable} above join links on above.product_id = links.parent_id
    )
    select id, parent_id as parentId, product_id as productId, factor from links`)
  return new Map(links.map(link => [link.productId, link]))
}

export function climb(productId: number, links: Map<number, PackLink>): { depth: number; topId: number } {
  let [depth, topId] = [0, productId]
  for (let link = links.get(topId); link && depth < mostLinksClimbed; link = links.get(topId)) {
    topId = link.parentId
    depth++
  }
  return { depth, topId }
}

/** Boxes first, then what comes out of them. */
export function orderByPackDepth(productIds: number[], links: Map<number, PackLink>): number[] {
  const depths = new Map(productIds.map(id => [id, climb(id, links).depth]))
  return productIds.toSorted((a, b) => (depths.get(a) as number) - (depths.get(b) as number))
}
