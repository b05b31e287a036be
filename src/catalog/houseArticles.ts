/** The product code of the fee that the system switches on and off by itself. */
export const dutyFeeSku = 'GARDE'

/** Work that is sold under an article of the house. */
export interface HouseService {
  sku: string
  name: string
  description: string
}

export const repairLabour: HouseService = {
  sku: 'SRV-REPARATION',
  name: "Réparation (main-d'œuvre)",
  description: "Utilisé pour la main-d'œuvre des réparations",
}

export const quoteService: HouseService = {
  sku: 'SRV-DEVIS',
  name: 'Prestation (devis)',
  description: 'Utilisé pour les lignes libres des devis',
}

export const houseServiceSkus = [repairLabour.sku, quoteService.sku]
