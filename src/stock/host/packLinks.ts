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

/** The links from the product up to the outermost box. */
export function climb(productId: number, links: Map<number, PackLink>): PackLink[] {
  const climbed: PackLink[] = []
  for (let link = links.get(productId); link && climbed.length < mostLinksClimbed; link = links.get(link.parentId)) {
    climbed.push(link)
  }
  return climbed
}

/** For every product that comes out of a box: the outermost one as `box_id`, and how many `units` of it that holds. */
export const outermostBoxes = sql`(
  with recursive climbed(product_id, box_id, units, links) as (
    select product_id, parent_id, factor, 1 from ${ProductPacksTable}
    union all
    select climbed.product_id, above.parent_id, units * above.factor, links + 1
    from climbed join ${ProductPacksTable} above on above.product_id = box_id
    where links < ${mostLinksClimbed}
  )
  select product_id, box_id, units, max(links) from climbed group by product_id
)`

/** Boxes first, then what comes out of them. */
export function orderByPackDepth(productIds: number[], links: Map<number, PackLink>): number[] {
  const depths = new Map(productIds.map(id => [id, climb(id, links).length]))
  return productIds.toSorted((a, b) => (depths.get(a) as number) - (depths.get(b) as number))
}
