/** Refuses what takes a user while the host knows of none on this page. Nothing of the call has been carried out. */
export const signedOut = 'Connectez-vous pour continuer.'
