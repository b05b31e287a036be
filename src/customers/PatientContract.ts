import { startOfDay } from '../common/days'
import { formatQuantity } from '../common/format'
import type { Insurer, PatientInsurance } from '../data/db/tables'
import type { CoverageContractInput } from './CoverageResult'
import { coverageScopeOf, insurerDisplayName } from './insurers'

/** What an insurer has promised a customer. */
export interface PatientContract {
  insurance: PatientInsurance
  insurer: Insurer
  /** What is left of its ceiling for this year, perhaps less than nothing; null without such a ceiling. */
  yearRemaining: number | null
}

const rateInForce = ({ insurance, insurer }: PatientContract) => insurance.rate ?? insurer.defaultRate

/** What is wrong with a rate; nothing when an insurer may pay it. */
export const validateCoverageRate = (rate: number | null) =>
  rate !== null && rate > 0 && rate <= 100 ? undefined : 'Entre 1 et 100 %'

/** The patient's place in the family of whoever is insured. */
export const patientRelationLabels: Record<PatientInsurance['relation'], string> = {
  self: 'Assuré principal',
  spouse: 'Conjoint',
  child: 'Enfant',
  other: 'Autre ayant droit',
}

/** "MUGEF-CI 72,5 %" */
export const contractLabel = (contract: PatientContract) =>
  `${insurerDisplayName(contract.insurer)} ${formatQuantity(rateInForce(contract))} %`

/** Its last day is a day on which it holds. */
export const isExpired = ({ insurance: { validUntil } }: Pick<PatientContract, 'insurance'>) =>
  validUntil !== null && validUntil < startOfDay(new Date())

export const isUsable = (contract: PatientContract) =>
  contract.insurance.isActive && contract.insurer.isActive && !isExpired(contract)

/** It pays in whole francs: what is left of its year may be less than one. */
export const isUsedUp = ({ yearRemaining }: PatientContract) => yearRemaining !== null && yearRemaining < 1

export function contractInput(contract: PatientContract): CoverageContractInput {
  const { insurance, insurer, yearRemaining } = contract
  return {
    patientInsuranceId: insurance.id,
    insurerId: insurer.id,
    label: contractLabel(contract),
    rate: rateInForce(contract),
    scope: coverageScopeOf(insurer),
    usesReferencePrice: insurer.usesReferencePrice,
    saleCeiling: insurance.saleCeiling,
    yearRemaining,
  }
}
