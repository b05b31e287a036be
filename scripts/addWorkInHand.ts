import { eq, sql } from 'drizzle-orm'
import { readConfig } from '../src/app/host/config'
import { openShop } from '../src/app/host/openShop'
import { createServices, type Services } from '../src/app/host/services'
import { actingAs } from '../src/auth/host/actingAs'
import { categoryPalette } from '../src/catalog/categoryPalette'
import { startOfDay } from '../src/common/days'
import { CategoriesTable, ProductBatchesTable, ProductReviewsTable, SaleCoveragesTable } from '../src/data/db/tables'
import { PreferencesStore } from '../src/data/PreferencesStore'

/** What a shop has in hand on any day, so that no page is empty. */
export function addWorkInHand(data: string): Promise<void> {
  const config = readConfig({ KORVALO_DATA: data })
  const preferences = new PreferencesStore(config.support)
  const shop = openShop(config, preferences)
  const { db } = shop
  const services = createServices(shop, { replaceDatabase: async () => undefined, beginAnew: async () => undefined })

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
    const session = services.till.openRegister(25_000)
    services.till.addMovement(session.id, { category: 'expense', amount: 2_000, reason: 'Taxi' })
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
    for (const { id, stockQuantity } of services.inventories.lines(inventory).slice(0, 9)) {
      services.inventories.countLine(id, stockQuantity - (id % 4 === 0 ? 1 : 0), stockQuantity)
    }
    takeDevicesIn(services)

    db.run(sql`
      insert into ${SaleCoveragesTable} (sale_id, insurer_id, customer_id, patient_name, rate, base_amount, amount)
      select sales.id, 1 + sales.id % 2, customer_id, name, 70, total, round(total * 0.7)
      from sales join customers on customers.id = customer_id order by sales.id desc limit 20`)
    db.run(sql`
      insert into payments (sale_id, payment_method_id, amount)
      select sale_id, (select id from payment_methods where slug = 'tiers-payant'), amount from ${SaleCoveragesTable}`)
    const bill = services.insurerBills.createBill(services.insurerBills.pendingByInsurer()[0]!, [])
    services.insurerBills.markSent(bill, services.insurerBills.bill(bill))
    services.rolePermissions.setRolePermission('vendeur', 'products.cost', true)
  })
  return shop.close().then(() => preferences.close())
}

function takeDevicesIn({ repairs }: Services): void {
  const device = { customerId: 2, customerName: '', customerPhone: '', deviceType: 'Téléphone', serialNumber: '' }
  const rest = { accessories: 'Chargeur', condition: 'Rayures', unlockCode: '2580', diagnosis: '', technicianId: 1 }
  const promisedAt = startOfDay(new Date(), -1)
  const models = ['Galaxy A12', 'Spark 10', 'iPhone 11', 'ThinkPad X1']
  for (const [index, model] of models.entries()) {
    const draft = { ...device, ...rest, brand: '', model, problem: 'Écran cassé', estimatedPrice: 15_000, notes: '' }
    const id = repairs.create({ ...draft, promisedAt: index % 2 ? promisedAt : null }, 0, null)
    repairs.addFreeLine(id, { description: "Main-d'œuvre", quantity: 1, unitPrice: 5000 })
    if (index === 0) repairs.changeStatus(id, 'in_progress', 'Écran commandé')
    if (index === 2) repairs.changeStatus(id, 'ready', '')
  }
}
