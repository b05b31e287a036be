/*
 * Lists what can be sold in place of a medicine. The article asked for is first traced to its box,
 * whose molecule is compared with that of the other boxes on sale. Those that agree are loaded
 * with price and sellable quantity, then sorted by a rank made of strength, form and stock.
 */
import { sql } from 'drizzle-orm'
import { showsCosts } from '../../auth/host/demandRight'
import { CatalogueReader, isOnSale } from '../../catalog/host/CatalogueReader'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { MedicinesTable, ProductPacksTable, ProductsTable } from '../../data/db/tables'
import { SellableStock } from '../../stock/host/SellableStock'
import { normalizeMolecule, productEquivalenceEquals } from '../medicineEquivalence'
import { isOut, type SubstituteChoice } from '../SubstituteChoice'

/** Finds the other medicines of the same molecules. */
export class EquivalentFinder {
  private readonly catalogue: CatalogueReader
  private readonly medicines: MedicineRepository
  private readonly packs: PackService
  private readonly sellable: SellableStock

  constructor(private readonly db: AppDatabase) {
    this.catalogue = new CatalogueReader(db)
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
    this.sellable = new SellableStock(db)
  }

  /** The same strength and form first, then what is there, then the cheapest. A sale unit stands for its box. */
  findEquivalents(productId: number): SubstituteChoice[] {
    // An article for which no root is found stands for itself.
    const rootId = this.packs.rootProduct(productId)?.id ?? productId
    const asked = this.medicines.medicineOf(rootId)
    const molecule = normalizeMolecule(asked?.dci ?? null)
    // Without a molecule there is nothing to compare: medicines that lack one would otherwise pass
    // for equivalents of each other.
    if (!asked || !molecule) return []
    // From 0 to 3: another strength or form weighs 2 and being out of stock 1, so an equivalent
    // that is out (1) still precedes a different strength in stock (2). Price decides between
    // equal ranks.
    const rank = (choice: SubstituteChoice) => (choice.sameDosageAndForm ? 0 : 2) + (isOut(choice) ? 1 : 0)
    // Molecules are compared here and not in the query, since both sides must go through
    // normalizeMolecule.
    const ids = this.otherMedicines(rootId)
      .filter(({ dci }) => normalizeMolecule(dci) === molecule)
      .map(({ productId }) => productId)
    return this.catalogue
      .loadProductBundles(ids, showsCosts())
      .map(bundle => ({
        bundle,
        sameDosageAndForm: productEquivalenceEquals(asked, bundle.pharmacy.medicine!),
        sellableQuantity: this.sellable.sellableQuantity(bundle.product.id),
      }))
      .sort((a, b) => rank(a) - rank(b) || a.bundle.sellingPrice - b.bundle.sellingPrice)
  }

  /** Boxes alone, and only what is on sale. */
  private otherMedicines(rootId: number): { productId: number; dci: string | null }[] {
    // The ids come from the medicines table, which is why findEquivalents can count on a medicine
    // in each bundle. Articles listed as packs are left out, as their box stands for them.
    return this.db.all(sql`
      select product_id as productId, dci from ${MedicinesTable}
      where product_id <> ${rootId}
        and product_id not in (select product_id from ${ProductPacksTable})
        and product_id in (select id from ${ProductsTable} where ${isOnSale})`)
  }
}
