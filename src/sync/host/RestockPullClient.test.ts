/*
 * Runs the restock client against a test server and reads back the stock movements, the cost
 * prices and the acknowledgements sent. One test covers matching, repeated lines and a restock
 * that comes twice; the other covers a restock that fails halfway.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ProductsTable, StockMovementsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { RestockPullClient } from './RestockPullClient'
import { ServerClient } from './ServerClient'
import { testServer } from './testServer'

/**
 * Product 1 has SKU and barcode, product 2 only a SKU. The server gives the same restocks at each
 * pull, as if it had never heard the acknowledgement.
 */
async function shopWith(restocks: unknown) {
  const db = testDatabase()
  db.insert(ProductsTable, { name: 'Doliprane', sku: 'DOL', barcode: '111', costPrice: 50 })
  db.insert(ProductsTable, { name: 'Gants', sku: 'GAN', costPrice: 50 })
  const server = await testServer({ '/restocks/pull': { restocks } })
  const client = new RestockPullClient(db, new ServerClient(server.url, 'key', 'device'))
  const pull = () => actingAs(1, () => client.pull())
  const movements = () =>
    db
      .select()
      .from(StockMovementsTable)
      .all()
      .map(({ productId, quantity }) => [productId, quantity])
  return { db, server, pull, movements }
}

test('each line is booked once, two of the same product both, however often the restock comes', async () => {
  const items = [
    { id: 1, barcode: '111', quantity: 10, unit_cost: 80 },
    { id: 2, barcode: '111', quantity: 5, unit_cost: -1 },
    { id: 3, product_local_id: 2, quantity: 0 },
    { id: 4, product_local_id: 2, barcode: '111', sku: 'DOL', quantity: 1 },
    { id: 5, product_local_id: 1, barcode: '999', quantity: 1 },
  ]
  const { db, server, pull, movements } = await shopWith([{ id: 'a', reference: 'R-12', supplier: 'Ubipharm', items }])
  const strip = { parentId: 1, label: 'Plaquette', factor: 2, price: 100, barcode: '' }
  const stripId = new PackService(db).createSaleUnit(strip)
  // The quantities 10, 5, 0 and 1 make 16. The line of 0 is booked as a movement but not counted
  // as applied, hence 3.
  expect(await pull()).toEqual({ references: ['R-12'], appliedCount: 3, totalQuantity: 16 })
  expect(movements()).toEqual([
    [1, 10],
    [1, 5],
    [2, 0],
    [1, 1],
  ])
  expect(db.select().from(StockMovementsTable).get()).toMatchObject({
    type: 'purchase',
    reference: 'R-12',
    userId: 1,
    notes: "Réapprovisionnement depuis l'espace client · Ubipharm",
  })
  const costOf = (id: number) => new ProductRepository(db).productRowById(id)?.costPrice
  // The cost of -1 on the second line is ignored, so 80 stays. The strip, at factor 2, follows
  // with 40.
  expect([costOf(1), costOf(stripId)]).toEqual([80, 40])

  expect(await pull()).toMatchObject({ appliedCount: 0 })
  expect(movements()).toHaveLength(4)
  // The second answer equals the first: a line booked earlier is still 'applied' to the server,
  // though nothing is booked for it.
  const answer = ['applied', 'applied', 'applied', 'applied', 'missing'].map((result, index) => ({
    id: index + 1,
    result,
  }))
  expect(server.bodies('/restocks/ack')).toEqual([
    { restocks: [{ id: 'a', items: answer }] },
    { restocks: [{ id: 'a', items: answer }] },
  ])
})

test('one that can’t be read is undone whole, and nothing is acknowledged', async () => {
  const good = { id: 'a', reference: 'R-1', items: [{ id: 1, sku: 'DOL', quantity: 1 }] }
  const bad = {
    id: 'b',
    reference: 'R-2',
    items: [
      { id: 1, sku: 'GAN', quantity: 1 },
      { id: 2, sku: 'GAN' },
    ],
  }
  const { server, pull, movements } = await shopWith([good, bad])
  await expect(pull()).rejects.toThrow('quantity')
  // The first restock stays booked. Of the second, the line that could be read is rolled back with
  // the one that lacks its quantity.
  expect(movements()).toEqual([[1, 1]])
  expect(server.bodies('/restocks/ack')).toEqual([])
})
