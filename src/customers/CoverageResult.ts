import { sum, totalOf } from '../common/amounts'
import type { Insurer } from '../data/db/tables'

/** One patient contract as it applies to a sale. */
export interface CoverageContractInput {
  patientInsuranceId: number
  insurerId: number
  label: string
  /** In percent. */
  rate: number
  scope: Insurer['scope']
  usesReferencePrice: boolean
  saleCeiling: number | null
  /** May be below zero. */
  yearRemaining: number | null
}

export interface CoveredItem {
  /** The place of the line in the cart, and so among those of the sale. */
  lineIndex: number
  /** What the rate is applied to. */
  base: number
  amount: number
}

export interface ContractCoverage {
  contract: CoverageContractInput
  /** Never empty. */
  items: CoveredItem[]
  /** A ceiling of the contract has reduced it. */
  capped: boolean
}

/** What insurers pay of a sale, contract by contract. */
export interface CoverageResult {
  total: number
  contracts: ContractCoverage[]
}

export const coveredBy = ({ items }: ContractCoverage) => totalOf(items)

export const insurerTotal = ({ contracts }: CoverageResult) => sum(contracts.map(coveredBy))

export const patientShare = (result: CoverageResult) => result.total - insurerTotal(result)
