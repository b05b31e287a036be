/** The product codes of the articles that the system sells by itself, and switches on and off. */
export const dutyFeeSku = 'GARDE'
export const repairLabourSku = 'SRV-REPARATION'
