/** Why one can't be sold with medicines that are served once more on their prescription. */
export const narcoticInRenewal = 'Un stupéfiant ne se renouvelle pas : vendez-le à part.'
