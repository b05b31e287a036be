/*
 * Checks the wording of the notices, above all singular and plural.
 */
import { expect, test } from 'vitest'
import { importSummary, restockSummary } from './feedNotices'

// "produit" is said once: the updated part carries it only when nothing was added.
test.each([
  [0, 3, '3 produits mis à jour depuis le portail web'],
  [0, 1, '1 produit mis à jour depuis le portail web'],
  [2, 1, '2 produits ajoutés et 1 mis à jour depuis le portail web'],
])('%d products added and %d updated', (added, updated, text) => {
  expect(importSummary({ added, updated })).toBe(text)
})

// "ajouté" agrees with the quantity, not with the number of products.
test.each([
  [['R1'], 1, 1, 'Réapprovisionnement R1 reçu : 1 produit, +1 ajouté au stock'],
  [['R1', 'R2'], 2, 2.5, 'Réapprovisionnements R1, R2 reçus : 2 produits, +2,5 ajoutés au stock'],
])('restocks %s', (references, appliedCount, totalQuantity, text) => {
  expect(restockSummary({ references, appliedCount, totalQuantity })).toBe(text)
})
