import type { StockMovement } from '../data/db/tables'

type Movement = Pick<StockMovement, 'type' | 'reference'>

const labels: Partial<Record<StockMovement['type'], string>> = {
  sale: 'Délivrance',
  purchase: 'Réception',
  initial: 'Stock initial',
  expired: 'Retrait périmé',
  destruction: 'Destruction',
}

/** What a movement of the stock is called; the name of its type when it has no other. */
export function stockMovementLabel({ type, reference }: Movement): string {
  const isFrom = (origin: string) => reference?.startsWith(origin) ?? false
  if (type === 'return') return isFrom('return:') ? 'Retour patient' : 'Annulation de vente'
  if (type !== 'adjustment') return labels[type] ?? type
  if (isFrom('inventory:')) return 'Inventaire'
  return isFrom('lot:') ? 'Entrée de lot' : 'Correction'
}
