import { roundHalfAway } from './roundHalfAway'

/** Half a franc: amounts no further apart are the same. What is shown is whole francs, what is worked out may not be. */
export const amountTolerance = 0.5

export const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

export const totalOf = (parts: { amount: number }[]) => sum(parts.map(({ amount }) => amount))

/** The rate is in percent. */
export const taxOn = (amount: number, rate: number) => roundHalfAway(amount * (rate / 100))
