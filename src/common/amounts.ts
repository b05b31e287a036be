/** Half a franc: amounts no further apart are the same. What is shown is whole francs, what is worked out may not be. */
export const amountTolerance = 0.5
