/*
 * Runs the notice to a customer with the host, the toast, the dialog and the browser window
 * replaced, so that the tests see which chat was opened and who was marked as told. The notices
 * are kept in a map that stands for sessionStorage, and it lasts from one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { MissingRequestView } from '../MissingRequestView'

const markNotified = vi.fn(async (_id: number) => {})
const showToast = vi.fn()
const showChoiceDialog = vi.fn(async (): Promise<boolean | undefined> => true)
const openWindow = vi.fn((_address: string): object | null => ({}))
vi.mock('../../link/page/host', () => ({ host: { missing: { markNotified } } }))
vi.mock('../../ui/showToast', () => ({ showToast }))
vi.mock('../../ui/showChoiceDialog', () => ({ showChoiceDialog }))
const kept = new Map<string, string>()
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => kept.set(key, value),
})
vi.stubGlobal('window', { open: openWindow })
/**
 * Imported only here because the mock factories use the constants above, which must have their
 * values when the module loads its own imports.
 */
const { askWhetherSent, notifyMissingArrival } = await import('./notifyMissingArrival')

const request = { request: { id: 7, label: 'Sirop toux' }, contactName: null, phone: '07 08 09 10 11' }
const notify = () => notifyMissingArrival(request as MissingRequestView, 'Le Comptoir')

// Clears the recorded calls but not the stored notices: a test has to settle its own.
beforeEach(() => vi.clearAllMocks())

test('a customer told while the link breaks is marked once it is back', async () => {
  const linkLost = Object.assign(new Error(), { name: 'LinkLost' })
  markNotified.mockRejectedValueOnce(linkLost)
  notify()
  const message = 'Bonjour, votre commande « Sirop toux » est arrivée à Le Comptoir.'
  expect(openWindow.mock.calls[0]?.[0]).toBe(`https://wa.me/2250708091011?text=${encodeURIComponent(message)}`)
  await vi.waitFor(() => expect(markNotified).toHaveBeenCalledOnce())
  await askWhetherSent()
  // The second call finds no notice left, so 7 is marked twice in all: the failed try and the
  // repeat.
  await askWhetherSent()
  expect(markNotified.mock.calls).toEqual([[7], [7]])
})

test('nobody is said to be told when the chat did not open, or nothing was sent in it', async () => {
  openWindow.mockReturnValueOnce(null)
  notify()
  expect(showToast.mock.calls[0]?.[1].detail).toBe('Appelez le client : 07 08 09 10 11.')
  showChoiceDialog.mockResolvedValueOnce(undefined)
  notify()
  // The list is empty only once the answer is in, as notify stores the notice before it returns.
  await vi.waitFor(() => expect(kept.get('openedNotices')).toBe('[]'))
  await askWhetherSent()
  expect(showChoiceDialog).toHaveBeenCalledOnce()
  expect(markNotified).not.toHaveBeenCalled()
})
