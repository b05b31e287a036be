/*
 * Drives BluetoothLink, and PrinterReconnector on top of it, against a made-up Bluetooth channel.
 * `answers` sets what the channel replies, `asked` records the calls that reach it, and `states`
 * collects what the link tells. As in use, the link's states are passed on to the reconnector,
 * which calls the link in turn. Time is faked, so waits of seconds or minutes pass at once and can
 * be checked to the millisecond.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { PrinterLinkState } from '../PrinterLink'
import type { BluetoothChannel } from './BluetoothChannel'
import { BluetoothLink } from './BluetoothLink'
import { PrinterReconnector } from './PrinterReconnector'
import { somePrinter } from './testPrinter'

const address = 'AA:BB:CC:DD:EE:FF'
const printer = somePrinter({ connectionType: 'bluetooth', bluetoothAddress: address })
const off = 'Imprimante Bluetooth injoignable : vérifiez qu’elle est allumée, chargée et à portée'

/** What the device answers, and what was asked of it. */
let answers: { enabled: boolean; connects: boolean; writes: boolean }
/**
 * Only connecting, writing and disconnecting are recorded; questions about the state leave no
 * trace here.
 */
let asked: string[]
let linkedTo: string | undefined
let states: PrinterLinkState[]
let link: BluetoothLink
let reconnector: PrinterReconnector

const channel: BluetoothChannel = {
  bluetoothEnabled: async () => answers.enabled,
  async connect(address) {
    asked.push('connect')
    // A failed attempt leaves no link at all, not even an earlier one.
    linkedTo = answers.connects ? address : undefined
    return answers.connects
  },
  connectionStatus: async () => linkedTo !== undefined,
  async writeBytes(bytes) {
    asked.push(`write ${bytes.length}`)
    return answers.writes
  },
  async disconnect() {
    asked.push('disconnect')
    linkedTo = undefined
    return true
  },
  listPairedDevices: async () => [],
  isPermitted: async () => true,
}

beforeEach(() => {
  vi.useFakeTimers()
  answers = { enabled: true, connects: true, writes: true }
  asked = []
  linkedTo = undefined
  states = []
  // The callback names the reconnector before it exists. That works because the link tells nothing
  // while it is being constructed.
  link = new BluetoothLink(channel, state => {
    states.push(state)
    reconnector.onLinkStateChanged(state.status)
  })
  reconnector = new PrinterReconnector(link, () => printer)
  // Vitest runs the returned function after each test.
  return () => {
    reconnector.stop()
    vi.useRealTimers()
  }
})

/**
 * The print is started without awaiting it: it waits for the printer to settle, and that time
 * passes only when the timers are run.
 */
const print = async (length: number, options = {}) => {
  const result = link.printBluetooth(address, new Uint8Array(length), { successMessage: 'Imprimé', ...options })
  await vi.runAllTimersAsync()
  return result
}

test('tickets follow each other over one link, and one that fails holds up none', async () => {
  const results = Promise.all([1, 2, 3].map(length => print(length)))
  await vi.runAllTimersAsync()
  expect((await results).every(({ success }) => success)).toBe(true)
  // One connect for three tickets: the link stays open after the first, and the writes keep the
  // order of the calls.
  expect(asked).toEqual(['connect', 'write 1', 'write 2', 'write 3'])

  // Only the first write is rejected. The ticket is then sent again over a new link, hence two
  // calls and a success.
  const broken = vi.spyOn(channel, 'writeBytes').mockRejectedValueOnce(new Error('gone'))
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined)
  expect((await print(4)).success).toBe(true)
  expect(broken).toHaveBeenCalledTimes(2)
})

// The last column shows the attempts. With Bluetooth off nothing is tried; a printer that can't be
// linked or written to gets two rounds, each ended by a disconnect.
test.each([
  [{ enabled: false }, 'Bluetooth désactivé : activez-le puis réessayez', []],
  [{ connects: false }, off, ['connect', 'disconnect', 'connect', 'disconnect']],
  [
    { writes: false },
    'Échec de l’envoi à l’imprimante Bluetooth',
    ['connect', 'write 9', 'disconnect', 'connect', 'write 9', 'disconnect'],
  ],
])('a ticket that doesn’t print says why: %j', async (broken, message, steps) => {
  // The active printer has its address in small letters and the ticket goes to the one in
  // capitals. The states must still be told, so case may not count.
  link.setActivePrinter({ ...printer, bluetoothAddress: address.toLowerCase() })
  Object.assign(answers, broken)
  expect(await print(9)).toEqual({ success: false, message })
  expect(asked).toEqual(steps)
  // Disconnecting tells "idle" on the way, so the reason has to come last to remain visible.
  expect(states.at(-1)).toEqual({ status: 'unreachable', printerName: 'Comptoir', message })
})

test('a call that never answers is given up after its time', async () => {
  vi.spyOn(channel, 'writeBytes').mockReturnValue(new Promise(() => undefined))
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  let isOver = false
  // The print helper can't be used here, as it would run all timers to the end.
  link.printBluetooth(address, new Uint8Array(3000), { successMessage: '' }).then(() => {
    isOver = true
  })
  // 3000 bytes hold two full kilobytes, so a write may take 10 000 + 2 × 2000 ms, after 300 ms of
  // settling. Two attempts make 28 600 ms.
  const settlingAndWriting = 300 + 14_000
  await vi.advanceTimersByTimeAsync(2 * settlingAndWriting - 1)
  expect(isOver).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(isOver).toBe(true)
  // The channel is shared by all tests, and the later ones need its writes to answer again.
  vi.restoreAllMocks()
})

test('a printer that is off is tried again and again, ever more rarely, until it is there', async () => {
  answers.connects = false
  reconnector.start()
  const attempts: number[] = []
  for (let second = 1; second <= 400; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    if (asked.includes('connect')) attempts.push(second)
    // Emptied every second, so that an attempt is counted in the second it was made.
    asked = []
  }
  // The pauses are 5, 15, 30, 60 and 120 seconds, and stay at 120 from then on.
  expect(attempts).toEqual([1, 6, 21, 51, 111, 231, 351])

  answers.connects = true
  expect(await reconnector.reconnectNow()).toBe(true)
  expect(link.linkState).toEqual({ status: 'connected', printerName: 'Comptoir' })
  // Plays the device's part: this is the callback that the link has set on the channel.
  channel.onLinkLost?.(address)
  expect(link.linkState.message).toBe('Liaison perdue : imprimante éteinte ou hors de portée')
  // The link is back within five seconds, so the long pauses reached before no longer apply.
  await vi.advanceTimersByTimeAsync(5000)
  expect(link.linkState.status).toBe('connected')
})

test('only the receipt printer’s link is followed', async () => {
  link.setActivePrinter(somePrinter())
  await print(1)
  // The ticket was printed and the link opened, but with no active Bluetooth printer nothing is
  // told. The link is still open when that printer becomes active, which is why "connected" comes
  // first below.
  expect(states).toEqual([])
  link.setActivePrinter(printer)
  link.setActivePrinter(somePrinter())
  expect(states.map(({ status }) => status)).toEqual(['connected', 'none'])
})
