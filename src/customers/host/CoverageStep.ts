/*
 * Writes one coverage row for each insurer contract that takes part in a sale, then one item row
 * for each line that the contract covers. The amounts arrive already worked out with the sale in
 * hand; this step adds the patient, the holder of the insurance and the stored sale item behind
 * each amount. It must run after the sale and its items are saved, since it reads those items back
 * by the sale's id.
 */
import { asc, eq } from 'drizzle-orm'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import { wordsInAnyOrder } from '../../common/foldSearchText'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  PatientInsurancesTable,
  type Sale,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  SaleItemsTable,
} from '../../data/db/tables'
import { coveredBy } from '../CoverageResult'
import { CustomersRepository } from './CustomersRepository'

/** Notes with the sale what each insurer owes the shop for it, line by line: it waits there for its bill. */
export class CoverageStep implements SaleStep {
  private readonly customers: CustomersRepository

  constructor(private readonly db: AppDatabase) {
    this.customers = new CustomersRepository(db)
  }

  record({ cart, coverage }: SaleInHand, { id: saleId }: Sale): undefined {
    if (!coverage || coverage.contracts.length === 0) return
    // Covered items know their line only by its place, so sorting by id must give the lines in the
    // order of the cart: `lineIndex` 2 is the third item saved.
    const saleItems = this.db
      .select()
      .from(SaleItemsTable)
      .where(eq(SaleItemsTable.saleId, saleId))
      .orderBy(asc(SaleItemsTable.id))
      .all()
    for (const covered of coverage.contracts) {
      const { patientInsuranceId, insurerId, rate } = covered.contract
      const isCovered = eq(PatientInsurancesTable.id, patientInsuranceId)
      const { customerId, ...insurance } = this.db.select().from(PatientInsurancesTable).where(isCovered).get()!
      const { name } = this.customers.customerById(customerId)
      // Many a child is insured by a parent's number.
      const patient = cart.prescription?.patientName || name
      // When both names hold the same words, the customer's own spelling is stored. Otherwise the
      // patient keeps the name on the prescription, and the customer stands in as holder if the
      // insurance names none.
      const isOwn = wordsInAnyOrder(patient) === wordsInAnyOrder(name)
      const coverageId = this.db.insert(SaleCoveragesTable, {
        saleId,
        insurerId,
        patientInsuranceId,
        customerId,
        patientName: isOwn ? name : patient,
        memberNumber: insurance.memberNumber,
        holderName: insurance.holderName ?? (isOwn ? null : name),
        voucherNumber: trimmedOrNull(cart.coverage?.vouchers.get(patientInsuranceId)),
        rate,
        baseAmount: covered.items.reduce((sum, { base }) => sum + base, 0),
        amount: coveredBy(covered),
      })
      // These rows repeat the `base` and `amount` of each line, and the bases add up to the
      // `baseAmount` of the coverage above.
      for (const { lineIndex, base, amount } of covered.items) {
        const { id: saleItemId, productName, quantity } = saleItems[lineIndex]!
        this.db.insert(SaleCoverageItemsTable, {
          coverageId,
          saleItemId,
          productName,
          quantity,
          baseAmount: base,
          amount,
        })
      }
    }
  }
}
