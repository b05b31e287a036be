/** In days from a credit sale to its due date. */
export const isPaymentTerm = (days: number) => Number.isInteger(days) && days >= 1 && days <= 365
