export const CustomerCreditPanel = (_: { customerId: number }) => null
