import type { CashMovement } from '../data/db/tables'

interface CashMovementEntry {
  isIn: boolean
  label: string
  /** What the printer can write. */
  ticketLabel: string
  /** Chosen at the till, which may have to say why; the others are written with what they pay. */
  atTill?: 'withReason' | 'reasonOptional'
}

/** Why money goes into the drawer or out of it, in the order in which it is offered. */
export const CashMovementCategory: Record<CashMovement['category'], CashMovementEntry> = {
  deposit: { isIn: true, label: "Apport d'argent", ticketLabel: 'Apport', atTill: 'reasonOptional' },
  other_in: { isIn: true, label: 'Autre entrée', ticketLabel: 'Autre entree', atTill: 'withReason' },
  expense: { isIn: false, label: 'Dépense', ticketLabel: 'Depense', atTill: 'withReason' },
  withdrawal: { isIn: false, label: 'Retrait', ticketLabel: 'Retrait', atTill: 'reasonOptional' },
  supplier: { isIn: false, label: 'Paiement fournisseur', ticketLabel: 'Fournisseur' },
  other_out: { isIn: false, label: 'Autre sortie', ticketLabel: 'Autre sortie', atTill: 'withReason' },
  repair_deposit: { isIn: true, label: 'Acompte réparation', ticketLabel: 'Acompte reparation' },
  repair_refund: { isIn: false, label: 'Acompte réparation rendu', ticketLabel: 'Acompte reparation rendu' },
}

/** Older files hold words that are no longer used. */
export const movementCategory = ({ category }: CashMovement) =>
  CashMovementCategory[category] ?? CashMovementCategory.other_out
