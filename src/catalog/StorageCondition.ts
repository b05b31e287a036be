import type { Medicine } from '../data/db/tables'

/** How a medicine is kept, with the words for it. */
export type StorageCondition = Medicine['storage']
export const StorageCondition: Record<StorageCondition, string> = {
  ambient: 'Température ambiante',
  cold: 'Au froid (2 à 8 °C)',
  frozen: 'Congelé',
  protected: "À l'abri de la lumière",
}

export function storageConditionFromName(stored: string): StorageCondition {
  return Object.hasOwn(StorageCondition, stored) ? (stored as StorageCondition) : 'ambient'
}
