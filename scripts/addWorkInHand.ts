import { eq, sql } from 'drizzle-orm'
import { readConfig } from '../src/app/host/config'
import { openShop } from '../src/app/host/openShop'
import { createServices } from '../src/app/host/services'
import { actingAs } from '../src/auth/host/actingAs'
import { categoryPalette } from '../src/catalog/categoryPalette'
import { startOfDay } from '../src/common/days'
import { CategoriesTable, ProductBatchesTable, ProductReviewsTable } from '../src/data/db/tables'
import { PreferencesStore } from '../src/data/PreferencesStore'

/** What a shop has in hand on any day, so that no page is empty. */
export function addWorkInHand(data: string): Promise<void> {
  const config = readConfig({ KORVALO_DATA: data })
  const preferences = new PreferencesStore(config.support)
  const shop = openShop(config, preferences)
  const { db } = shop
  const services = createServices(shop, async () => undefined)

  actingAs(1, () => {
    const categories = db.all<{ id: number }>(sql`select id from ${CategoriesTable}`)
    for (const { id } of categories) {
      db.update(
        CategoriesTable,
        { color: categoryPalette[id % categoryPalette.length]?.color },
        eq(CategoriesTable.id, id),
      )
    }
    const lots = db.all<{ id: number }>(sql`select id from ${ProductBatchesTable} where quantity > 0 limit 12`)
    for (const [index, { id }] of lots.entries()) {
      db.update(
        ProductBatchesTable,
        { expiryDate: startOfDay(new Date(), index * 9 - 20) },
        eq(ProductBatchesTable.id, id),
      )
    }
    for (const productId of [3, 17, 40, 66]) {
      db.insert(ProductReviewsTable, { productId, suggestedList: productId % 2 ? 'list1' : null })
    }
    const article = { quantity: 2, customerId: null, contactName: 'Mme Kouassi', phone: '0707070707' }
    services.missing.record({ ...article, label: 'Amoxicilline 500 mg', productId: 12 })
    services.missing.record({
      ...article,
      label: 'Tensiomètre de poignet',
      productId: null,
      contactName: '',
      phone: '',
    })

    const inventory = services.inventories.create('Rayon du comptoir', null)
    services.inventories.start(inventory)
    for (const line of services.inventories.lines(inventory).slice(0, 9)) {
      services.inventories.countLine(line.id, line.expectedQuantity - (line.id % 4 === 0 ? 1 : 0))
    }
    services.rolePermissions.setRolePermission('vendeur', 'products.cost', true)
  })
  return shop.close().then(() => preferences.close())
}
