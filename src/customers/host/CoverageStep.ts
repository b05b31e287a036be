import { asc, eq } from 'drizzle-orm'
import { patientOf } from '../../cart/Cart'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Sale, SaleCoverageItemsTable, SaleCoveragesTable, SaleItemsTable } from '../../data/db/tables'
import { coveredBy } from '../CoverageResult'
import { CustomersRepository } from './CustomersRepository'
import { InsuranceRepository } from './InsuranceRepository'

/** Notes with the sale what each insurer owes the shop for it, line by line: it waits there for its bill. */
export class CoverageStep implements SaleStep {
  private readonly customers: CustomersRepository
  private readonly insurance: InsuranceRepository

  constructor(private readonly db: AppDatabase) {
    this.customers = new CustomersRepository(db)
    this.insurance = new InsuranceRepository(db)
  }

  record({ cart, coverage }: SaleInHand, { id: saleId }: Sale): undefined {
    const { id: customerId } = patientOf(cart)
    if (!coverage || coverage.contracts.length === 0 || customerId === undefined) return
    const saleItems = this.db
      .select()
      .from(SaleItemsTable)
      .where(eq(SaleItemsTable.saleId, saleId))
      .orderBy(asc(SaleItemsTable.id))
      .all()
    const customer = this.customers.customerById(customerId)
    const contracts = this.insurance.contractsOf(customerId)
    for (const covered of coverage.contracts) {
      const { patientInsuranceId, insurerId, rate } = covered.contract
      const { insurance } = contracts.find(({ insurance }) => insurance.id === patientInsuranceId)!
      const coverageId = this.db.insert(SaleCoveragesTable, {
        saleId,
        insurerId,
        patientInsuranceId,
        customerId,
        patientName: customer.name,
        memberNumber: insurance.memberNumber,
        holderName: insurance.holderName,
        voucherNumber: trimmedOrNull(cart.coverage?.vouchers.get(patientInsuranceId)),
        rate,
        baseAmount: covered.items.reduce((sum, { base }) => sum + base, 0),
        amount: coveredBy(covered),
      })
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
