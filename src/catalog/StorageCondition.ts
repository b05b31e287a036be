const conditions = {
  ambient: 'Température ambiante',
  cold: 'Au froid (2 à 8 °C)',
  frozen: 'Congelé',
  protected: "À l'abri de la lumière",
}

/** How a medicine is kept, with the words for it. */
export type StorageCondition = keyof typeof conditions
export const StorageCondition: Record<StorageCondition, string> = conditions

export function storageConditionFromName(stored: string): StorageCondition {
  return Object.hasOwn(conditions, stored) ? (stored as StorageCondition) : 'ambient'
}
