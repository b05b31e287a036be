/** Refuses what was changed after a call whose answer was lost: that one has been carried out. */
export const recordedBefore =
  'Déjà enregistré avant la coupure, sans vos derniers changements : vérifiez avant de recommencer.'
