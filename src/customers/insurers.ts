import type { Insurer } from '../data/db/tables'

/** What an insurer is, with the word for it. */
export type InsurerKind = Insurer['kind']
export const InsurerKind: Record<InsurerKind, string> = {
  cmu: 'CMU',
  mutual: 'Mutuelle',
  private: 'Assureur privé',
  company: 'Entreprise',
  other: 'Autre',
}

export function insurerKindOf({ kind }: Pick<Insurer, 'kind'>): InsurerKind {
  return Object.hasOwn(InsurerKind, kind) ? kind : 'other'
}

/** Which products an insurer covers, with the words for it. */
export type CoverageScope = Insurer['scope']
export const CoverageScope: Record<CoverageScope, string> = {
  reimbursable: 'Médicaments remboursables',
  medicines: 'Tous les médicaments',
  all: 'Tous les produits',
}

export function coverageScopeOf({ scope }: Pick<Insurer, 'scope'>): CoverageScope {
  return Object.hasOwn(CoverageScope, scope) ? scope : 'reimbursable'
}

export function insurerDisplayName({ name, shortName }: Pick<Insurer, 'name' | 'shortName'>): string {
  return shortName?.trim() || name
}

const longestTerm = 999

/** What is wrong with the days that an insurer has to pay a bill. */
export const insurerTermFault = (days: number) =>
  days >= 0 && days <= longestTerm ? undefined : `Au plus ${longestTerm} jours`
