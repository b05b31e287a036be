/*
 * Checks that opening the same stored quote twice gives equal lines, keys included: both times -7,
 * not the next number from newLine.
 */
import { expect, test } from 'vitest'
import type { QuoteDetails } from '../Quote'
import { openedForm } from './quoteForm'

test('a quote that is read again keeps its lines, for the cursor may stand in one', () => {
  const item = { id: 7, productId: null, description: 'Pose', quantity: 1, unitPrice: 500, taxRate: 0 }
  const read = () => openedForm({ quote: {}, items: [item], customer: null } as unknown as QuoteDetails)
  expect(read().lines).toEqual(read().lines)
})
