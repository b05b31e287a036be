/*
 * Drives the page's catalogue store with real repositories on a test database. Commits are
 * announced to the page, whose readings come back through a mocked host to CatalogueCalls. The
 * database and the store last for the whole run, so later tests build on the products and the
 * completed first reading of the first one, and their order matters.
 */
import { expect, test, vi } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { TaxRatesTable, UnitsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { announceCommits, onChanged } from '../../link/host/events'
import { changed } from '../../link/page/queries'
import { StockRepository } from '../../stock/host/StockRepository'
import { CatalogueCalls } from '../host/CatalogueCalls'
import { CategoryRepository } from '../host/CategoryRepository'
import { PackService } from '../host/PackService'
import { ProductRepository } from '../host/ProductRepository'

const db = testDatabase()
announceCommits(db)
onChanged(changed)
const products = new ProductRepository(db)
const stock = new StockRepository(db)
const calls = new CatalogueCalls(db)

// Looks the method up at the moment of the call, so a spy set on `calls` later is still reached.
// Being async, it turns a throw into a rejection, as a lost link would give.
vi.mock('../../link/page/host', () => ({
  host: {
    catalogue: new Proxy(
      {},
      { get: (_, name: keyof CatalogueCalls) => async (id: never) => actingAs(1, () => calls[name](id)) },
    ),
  },
}))
vi.mock('../../link/page/openLink', () => ({ onReturn: () => undefined }))
/**
 * The store asks for this same object at each reading, so a test signs the user out by assigning
 * `user`. As subscribe does nothing, signing in again starts no full reading.
 */
const auth = vi.hoisted(() => ({ user: { id: 1 } as { id: number } | undefined }))
vi.mock('../../auth/page/useAuth', () => ({ useAuth: { getState: () => auth, subscribe: () => undefined } }))

test("the page's copy follows every change without being read anew", async () => {
  const add = (name: string) => products.insertProduct({ name, sku: name })
  const [zinc, boxId] = [add('Zinc'), add('Boîte')] as const
  const unit = { label: 'Unité', factor: 10, price: 50, barcode: '' }
  const categories = new CategoryRepository(db)
  const categoryId = categories.insertCategory({ name: 'Soins', slug: 'soins' })
  products.updateProduct(zinc, { categoryId })
  const unitId = new PackService(db).createSaleUnit({ ...unit, parentId: boxId })

  const { useCatalogue } = await import('./useCatalogue')
  const names = () => useCatalogue.getState().byName.map(({ bundle }) => bundle.product.name)
  await vi.waitFor(() => expect(useCatalogue.getState().isComplete).toBe(true))
  expect(names()).toEqual(['Boîte', 'Boîte · Unité', 'Zinc'])

  // Spied on only after the first full reading, so that the counts below cover the changes alone.
  const opening = vi.spyOn(calls, 'opening')
  const reading = vi.spyOn(calls, 'productsWithUnits')
  // No await separates these changes, so their ids gather in one set: the first queued reading
  // takes them all and the others find it empty. That is why one call is expected below.
  stock.setStockTo(boxId, 1, 3)
  products.updateProduct(zinc, { name: 'Aspirine', isFeatured: true })
  add('Coton')
  products.deleteProduct(add('Essai'))
  await vi.waitFor(() => expect(names()).toEqual(['Aspirine', 'Boîte', 'Boîte · Unité', 'Coton']))
  const { inSellingOrder } = useCatalogue.getState()
  // Three boxes of 10 units each can be opened: 30.
  expect(inSellingOrder.find(({ bundle }) => bundle.product.id === unitId)?.bundle.openableUnits).toBe(30)
  expect(inSellingOrder[0]?.bundle.product.id).toBe(zinc)

  // Only the lookups are read for this; the new category is put into the products already held, so
  // the count of product readings stays at 1.
  categories.updateCategory(categoryId, { name: 'Hygiène' })
  await vi.waitFor(() => expect(useCatalogue.getState().byName[0]?.bundle.category?.name).toBe('Hygiène'))
  expect(names()).toHaveLength(4)
  expect([opening.mock.calls.length, reading.mock.calls.length]).toEqual([0, 1])
})

test('a product brought in right after another has the tax and the unit that came with it', async () => {
  const { useCatalogue } = await import('./useCatalogue')
  // Queues a reading that can already take the new product's id, before the page knows its tax
  // rate and unit. Reading the lookups afterwards has to fill them in.
  stock.setStockTo(1, 1, 4)
  db.transaction(() => {
    const taxRateId = db.insert(TaxRatesTable, { name: 'TVA 9 %', rate: 9 })
    const unitId = db.insert(UnitsTable, { name: 'Pot', symbol: 'Pot' })
    products.insertProduct({ name: 'Yaourt', sku: 'Yaourt', taxRateId, unitId })
  })
  const yoghurt = () => useCatalogue.getState().byName.find(({ bundle }) => bundle.product.name === 'Yaourt')?.bundle
  await vi.waitFor(() => expect(yoghurt()?.taxRate?.rate).toBe(9))
  expect(yoghurt()?.unit?.symbol).toBe('Pot')
})

test('while the link is lost the lists stay as they were', async () => {
  const { useCatalogue } = await import('./useCatalogue')
  const reading = vi.spyOn(calls, 'productsWithUnits').mockImplementationOnce(() => {
    throw Object.assign(new Error(), { name: 'LinkLost' })
  })
  // The first reading fails and the second goes through, which shows that a failure does not block
  // the queue. The count is taken before each change because the spy may hold earlier calls.
  for (const quantity of [5, 6]) {
    const count = reading.mock.calls.length
    stock.setStockTo(1, 1, quantity)
    await vi.waitFor(() => expect(reading).toHaveBeenCalledTimes(count + 1))
  }
  expect(useCatalogue.getState().error).toBeUndefined()
})

test('what changes while nobody is signed in keeps no later change away', async () => {
  const { useCatalogue } = await import('./useCatalogue')
  auth.user = undefined
  stock.setStockTo(1, 1, 7)
  // Lets the queued reading run while there is no user: it stops before its work, and id 1 stays
  // among the outdated.
  await new Promise(resolve => setTimeout(resolve))
  auth.user = { id: 1 }
  stock.setStockTo(1, 1, 8)
  const zinc = () => useCatalogue.getState().byName.find(({ bundle }) => bundle.product.id === 1)
  await vi.waitFor(() => expect(zinc()?.bundle.stockQuantity).toBe(8))
})

test('a code that two products of an older file share stays that of the first, whichever was sold last', async () => {
  const { productOnSale, productWithBarcode } = await import('./useCatalogue')
  const [first, second] = ['A', 'B'].map(name => products.insertProduct({ name, sku: name, barcode: '3400' }))
  // Has the second product put into the page's maps again, which must not hand it the code: the
  // lower id keeps it.
  stock.setStockTo(second!, 1, 9)
  await vi.waitFor(() => expect(productOnSale(second!)?.stockQuantity).toBe(9))
  expect(productWithBarcode('3400')?.product.id).toBe(first)
  expect(products.findByCode('3400')?.id).toBe(first)
})
