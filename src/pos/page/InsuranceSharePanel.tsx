/*
 * Shows one notice about the patient's insurance in the cart, in one of three states: no usable
 * contract, a contract that can be applied, or cover already applied. The cart says who the
 * patient is and whether cover was chosen, the contracts come from a query on that patient, and
 * the amounts come from the computed coverage. Its button leads to the cover options, after the
 * contract form where one must be added or renewed first.
 */
import { Shield, ShieldCheck } from 'lucide-react'
import { patientOf } from '../../cart/Cart'
import { openCoverOptions } from '../../cart/page/CartCoverageDialog'
import { useCart } from '../../cart/page/useCart'
import { useCartCoverage } from '../../cart/page/useInsurerShare'
import { formatMoney, ofName } from '../../common/format'
import { type CoverageResult, insurerTotal } from '../../customers/CoverageResult'
import { contractLabel, isUsable, isUsedUp, type PatientContract } from '../../customers/PatientContract'
import { showPatientInsuranceDialog } from '../../customers/page/PatientInsuranceFormDialog'
import { useCustomerContracts } from '../../customers/page/useCustomerContracts'
import { CartNotice } from '../../pharmacy/page/CartNotice'
import { OvButton } from '../../ui/OvButton'

/** What the insurers of the patient pay of the sale, and the way to decide it. */
export function InsuranceSharePanel() {
  const cart = useCart()
  const { items, coverage } = cart
  const { id: customerId, name } = patientOf(cart)
  // When a prescription names somebody other than the patient of the cart, the notice says whose
  // insurance it is; otherwise it speaks of the patient in general.
  const isNamed = cart.prescription !== undefined && cart.prescription.patientName !== name
  const whose = isNamed ? `Assurance ${ofName(name)}` : 'Assurance du patient'
  const { data: contracts } = useCustomerContracts(customerId)
  const result = useCartCoverage()
  // Nothing is shown without a known patient or lines, nor while the contracts are still being
  // read: offering to add one then could be wrong.
  if (customerId === undefined || items.length === 0 || !contracts) return null
  const usable = contracts.filter(isUsable)
  // With no usable contract, the first of the list is handed over for renewal. An empty list gives
  // undefined, and the button offers to add one instead.
  if (usable.length === 0) return <AddInsuranceButton customerId={customerId} expired={contracts[0]} />
  // Only the usable contracts that have a voucher in the chosen cover; none as long as no cover is
  // chosen.
  const applied = usable.filter(({ insurance }) => coverage?.vouchers.has(insurance.id))
  return (
    <CartNotice
      icon={coverage ? ShieldCheck : Shield}
      tone={coverage ? 'ok' : 'info'}
      title={coverage ? appliedTitle(result) : usable.map(contractLabel).join(' + ')}
      // An amount is never cut.
      text={<span className="whitespace-normal">{coverage ? appliedText(result, applied) : whose}</span>}
      action={{ label: coverage ? 'Modifier' : 'Appliquer', run: openCoverOptions }}
      data-testid="cart-insurance"
    />
  )
}

function appliedTitle(result: CoverageResult | undefined): string {
  // Cover can be chosen before its result is there, hence the waiting title. Contracts labelled A
  // and B give "A + B", and a result without contracts says that no article is covered.
  if (!result) return 'Assurance…'
  return result.contracts.map(({ contract }) => contract.label).join(' + ') || 'Aucun article pris en charge'
}

/** A contract whose year is used up pays nothing, and so isn't in the result. */
function appliedText(result: CoverageResult | undefined, applied: PatientContract[]): string {
  const share = `Part assurance ${formatMoney(result ? insurerTotal(result) : 0)}`
  // Both checks are needed: a used-up contract is found only among the applied ones, while one
  // that reached its limit in this sale is marked in the result.
  const isCapped = applied.some(isUsedUp) || result?.contracts.some(({ capped }) => capped)
  return isCapped ? `${share} (plafond atteint)` : share
}

/** An expired contract is the one to begin with. */
function AddInsuranceButton({ customerId, expired }: { customerId: number; expired?: PatientContract }) {
  async function addContractThenCoverOptions() {
    // Undefined means that nothing was saved, and the cover options then stay closed.
    const saved = await showPatientInsuranceDialog({ customerId, edited: expired })
    if (saved !== undefined) await openCoverOptions()
  }
  return (
    <OvButton
      label={expired ? 'Assurance expirée : mettre à jour' : 'Ajouter une assurance'}
      icon={Shield}
      variant="ghost"
      size="small"
      action={addContractThenCoverOptions}
      className="self-start"
      data-testid="cart-add-insurance"
    />
  )
}
