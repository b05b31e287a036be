/*
 * Runs resolvePendingReviews for two pending products, with the host, the dialog and the
 * permission check mocked. Each case queues the answers in the order they are asked for, then
 * compares the result and the reviews applied.
 */
import { expect, test, vi } from 'vitest'

const reviews = { pendingAmong: vi.fn(), applyReview: vi.fn() }
const showDialog = vi.fn()
const requirePermission = vi.fn()
vi.mock('../../link/page/host', () => ({ host: { reviews }, startRecording: () => ({ reviews }) }))
vi.mock('../../ui/showDialog', () => ({ showDialog }))
vi.mock('../../auth/page/authorisePermission', () => ({ requirePermission }))
vi.mock('./ProductReviewRow', () => ({}))

// A null answer is applied like a list; undefined ends the run, yet what product 1 was given stays
// applied.
test.each([
  {
    answers: ['list1', null],
    approved: [true, true],
    applied: [
      [[1], 'list1'],
      [[2], null],
    ],
    resolved: true,
  },
  { answers: ['list1', undefined], approved: [true], applied: [[[1], 'list1']], resolved: false },
  { answers: [null], approved: [false], applied: [], resolved: false },
])('answers $answers, approved $approved', async ({ answers, approved, applied, resolved }) => {
  vi.resetAllMocks()
  reviews.pendingAmong.mockResolvedValue([
    { product: { id: 1, name: 'Codéine' } },
    { product: { id: 2, name: 'Coton' } },
  ])
  for (const answer of answers) showDialog.mockResolvedValueOnce(answer)
  for (const answer of approved) requirePermission.mockResolvedValueOnce(answer)
  // Imported only here, since the mock factories read constants that must exist by then.
  const { resolvePendingReviews } = await import('./resolvePendingReviews')
  expect(await resolvePendingReviews([1, 2])).toBe(resolved)
  expect(reviews.applyReview.mock.calls).toEqual(applied)
})
