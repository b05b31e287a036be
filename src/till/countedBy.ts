/** Stands before the notes of a session that a colleague has counted and closed. */
export const countedBy = (name: string) => `Comptée par ${name}`

export const isCountedByColleague = (notes: string | null) => notes?.startsWith(countedBy('')) ?? false
