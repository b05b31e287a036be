/** What a manager is asked for when an article is sold at another price than the usual one. */
export const priceTypeAction = (priceTypeName: string, productName: string) =>
  `Tarif « ${priceTypeName} » pour ${productName}`
