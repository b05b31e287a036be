/*
 * Checks the order in which substitutes are offered, and which articles are no substitutes at all.
 * One shop is filled with medicines of the same molecule and form that differ in strength, stock
 * and price, and the search starts from a sale unit of the medicine asked for.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { ProductsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { StockRepository } from '../../stock/host/StockRepository'
import { EquivalentFinder } from './EquivalentFinder'

let db: AppDatabase
beforeEach(() => {
  db = testDatabase()
})

/**
 * The name doubles as SKU unless values bring another. Molecule and form are the same for all, so
 * dosage alone decides whether two of them are equivalent.
 */
function addMedicine(
  name: string,
  price: number,
  stock: number,
  dosage = '500 mg',
  values: Partial<typeof ProductsTable.$inferInsert> = {},
) {
  const products = new ProductRepository(db)
  const id = products.insertProduct({ sku: name, ...values, name })
  products.setPrice(id, 1, price)
  if (stock) new StockRepository(db).setStockTo(id, 1, stock)
  new MedicineRepository(db).saveMedicine(id, { list: 'none', dci: 'Paracétamol', dosage, form: 'Comprimé' })
  return id
}

test('what replaces a medicine best comes first', () =>
  actingAs(1, () => {
    const asked = addMedicine('Doliprane', 1000, 0)
    addMedicine('Fort', 500, 4, '1 g')
    addMedicine('Fort épuisé', 100, 0, '1 g')
    addMedicine('Épuisé', 100, 0)
    addMedicine('Cher', 1200, 4)
    // 0,5 g has to count as the same strength as 500 mg.
    addMedicine('Bon marché', 900, 4, '0,5 g')
    // Without stock tracking a quantity of 0 does not mean out of stock, so it ranks by price
    // between 900 and 1200.
    addMedicine('Non suivi', 1100, 0, '500 mg', { trackStock: false })
    addMedicine('Arrêté', 100, 4, '500 mg', { isActive: false })
    new ProductRepository(db).insertProduct({ name: 'Savon', sku: 'SAVON' })
    const unit = { parentId: asked, label: 'Comprimé', factor: 16, price: 70, barcode: '' }
    const tablet = new PackService(db).createSaleUnit(unit)

    const found = new EquivalentFinder(db).findEquivalents(tablet).map(({ bundle }) => bundle.product.name)
    // Épuisé costs 100 but follows Cher at 1200, as stock goes before price; it still precedes
    // Fort, as strength goes before stock.
    expect(found).toEqual(['Bon marché', 'Non suivi', 'Cher', 'Épuisé', 'Fort', 'Fort épuisé'])
  }))
