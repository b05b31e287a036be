/** The examples that a till can come with, by SKU. Under another name they are articles of the shop. */
export const sampleProducts = {
  COCA33: 'Coca-Cola 33cl',
  FANTA33: 'Fanta Orange 33cl',
  SPRITE33: 'Sprite 33cl',
  EAU15: 'Eau Minérale 1.5L',
  'JUS-OR1L': "Jus d'Orange 1L",
  RIZ1KG: 'Riz Basmati 1kg',
  HUILE1L: 'Huile Végétale 1L',
  SUCRE1KG: 'Sucre en Poudre 1kg',
  LAIT400: 'Lait en Poudre 400g',
  'SAVON-M': 'Savon de Marseille',
  DENT100: 'Dentifrice 100ml',
  SHAMP250: 'Shampoing 250ml',
  'CHARGE-C': 'Chargeur USB-C',
  'ECOUT-BT': 'Écouteurs Bluetooth',
  HDMI2M: 'Câble HDMI 2m',
  LED9W: 'Ampoule LED 9W',
  'PILE-AA4': 'Pile AA (lot de 4)',
  SEAU10L: 'Seau Plastique 10L',
}

/** By customer code. */
export const sampleCustomers = {
  CLI0001: 'Boutique Awa',
  CLI0002: 'Restaurant Le Palmier',
  CLI0003: 'Supérette du Marché',
  CLI0004: 'Alimentation du Carrefour',
  CLI0005: 'Mini-Market Central',
}

/** By slug. */
export const sampleCategories = {
  boissons: 'Boissons',
  alimentation: 'Alimentation',
  hygiene: 'Hygiène',
  electronique: 'Électronique',
  maison: 'Maison',
}
