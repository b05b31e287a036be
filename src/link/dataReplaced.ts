/** Refuses every call of a page that was opened on other data. The page offers to load itself anew. */
export const dataReplaced = 'Les données ont été restaurées : rechargez la page pour continuer.'
