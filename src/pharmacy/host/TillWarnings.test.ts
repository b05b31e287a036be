/*
 * Checks that `TillWarnings` tells of one molecule under two brands, but not of a box sold along
 * with its own unit.
 */
import { expect, test } from 'vitest'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { testDatabase } from '../../data/db/testDatabase'
import { TillWarnings } from './TillWarnings'

test('two brands of one molecule are told of, a box and its units are not', () => {
  const db = testDatabase()
  const medicine = (name: string, dci: string | null) => {
    const id = new ProductRepository(db).insertProduct({ name, sku: name })
    new MedicineRepository(db).saveMedicine(id, { list: 'none', dci })
    return id
  }
  const box = medicine('Doliprane', 'Paracétamol')
  const unit = new PackService(db).createSaleUnit({
    parentId: box,
    label: 'Plaquette',
    factor: 2,
    price: 1,
    barcode: '',
  })
  // The capitals, the missing accent and the trailing space must not hide that it is the same
  // molecule.
  const other = medicine('Efferalgan', 'PARACETAMOL ')
  const without = [medicine('Coton', null), medicine('Gants', null)]
  const moleculesOf = (...ids: number[]) => new TillWarnings(db).warningsFor(ids).sameMolecules
  // Box and unit share one root product, and the two products without a molecule must not be
  // grouped as if they had one in common.
  expect(moleculesOf(box, unit, ...without)).toEqual([])
  expect(moleculesOf(unit, other)).toEqual([
    { molecule: 'Paracétamol', productNames: ['Doliprane · Plaquette', 'Efferalgan'] },
  ])
})
