/*
 * Checks what a recording does when the host refuses a changed call under a key already used: it
 * asks the user, and only a yes moves it on to a new key. The link and the dialog are mocked, so
 * the host's refusal is played here.
 */
import { expect, test, vi } from 'vitest'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { Refused } from '../Refused'
import { recordedBefore } from '../recordedBefore'
import { startRecording } from './host'
import { sendCall } from './openLink'

vi.mock('./openLink', () => ({ sendCall: vi.fn() }))
vi.mock('../../ui/showConfirmDialog', () => ({ showConfirmDialog: vi.fn() }))

test.each([
  ['corrected after a lost answer', ['quotes', 'save', [undefined, { discountAmount: 30 }]]],
  ['saved before a power cut, which took what was sent', undefined],
])('what was %s can be recorded, once the user has said that the first one stands', async (_, sent) => {
  vi.mocked(sendCall).mockReset()
  const recording = startRecording({ key: 'first', sent })
  const save = (discountAmount: number) => recording.quotes.save(undefined, { discountAmount })
  vi.mocked(sendCall).mockImplementation(async (_service, _method, _args, sent) => {
    if (sent?.key === 'first' && sent.isChanged) throw new Refused(recordedBefore)
    return 7
  })
  // After the no, the key and what was first sent must both stand, or the second save would pass
  // for an unchanged repeat.
  vi.mocked(showConfirmDialog).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await expect(save(3)).rejects.toThrow(recordedBefore)
  expect(recording.key).toBe('first')
  expect(await save(3)).toBe(7)
  // Refused, refused again, then recorded under the new key.
  expect(sendCall).toHaveBeenCalledTimes(3)
})
