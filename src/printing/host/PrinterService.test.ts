import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { choosePrinter, type PrinterConfig, readPrinters, writePrinters } from '../PrinterConfig'
import type { ReceiptData } from '../ReceiptData'
import { linesOnPaper } from '../testPaper'
import type { BluetoothChannel } from './BluetoothChannel'
import { sendOverNetwork } from './networkPrinter'
import { PrinterService } from './PrinterService'
import { comesTrue, type PrintSystem } from './PrintSystem'
import { ReceiptPrintJobs } from './ReceiptPrintJobs'
import { somePrinter, testPrinter } from './testPrinter'

/**
 * It has no lines and is paid exactly, which is enough for a ticket whose TOTAL of 500 can be
 * looked for.
 */
const sale: ReceiptData = {
  number: 'TKT1',
  date: new Date(),
  lines: [],
  subtotal: 500,
  discount: 0,
  discountPercent: 0,
  promotionDiscount: 0,
  tax: 0,
  total: 500,
  paid: 500,
  change: 0,
  due: 0,
  paymentLabel: 'Especes',
  isDuplicate: false,
  insurerParts: [],
}

let settings: SettingsRepository
let preferences: PreferencesStore
let printers: PrinterService

beforeEach(() => {
  settings = new SettingsRepository(testDatabase())
  preferences = new PreferencesStore(testFolder())
  printers = new PrinterService(
    settings,
    preferences,
    () => ({ name: 'Pharmacie', address: '' }),
    {} as BluetoothChannel,
  )
  // Vitest runs a function returned from `beforeEach` as the clean-up after each test.
  return () => preferences.close()
})

test('printers are read as older versions wrote them', () => {
  // Values that aren't known fall back: `serial` to network, `58 mm` to mm80, and the pin given as
  // text to 2. The missing role becomes receipt.
  const record = { id: 'a', name: 'B', connectionType: 'serial', paperSize: '58 mm', drawerPin: '5', ipAddress: null }
  const [printer] = readPrinters(JSON.stringify([record]))
  expect(printer).toMatchObject({ connectionType: 'network', paperSize: 'mm80', drawerPin: 2, role: 'receipt' })
  expect(printer?.bluetoothFastWrite).toBe(true)

  // The backslashes of a shared printer's path have to survive being written as JSON and read
  // back.
  const stored = somePrinter({ paperSize: 'mm58', drawerPin: 5, usbPath: '\\\\PC\\Ticket' })
  expect(readPrinters(writePrinters([stored]))).toEqual([stored])
  // Comparing the arrays of keys also fixes the order in which the fields are written.
  expect(Object.keys(JSON.parse(writePrinters([stored]))[0])).toEqual(Object.keys(stored))
})

test('a list that can’t be read is none; the device’s own counts until the shop has one', () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  // The settings hold no list yet, so `loadPrinters` goes on to the preferences.
  preferences.set('printers', writePrinters([somePrinter({ name: 'Ancienne' })]))
  expect(printers.loadPrinters()).toMatchObject([{ name: 'Ancienne' }])
  // A name of null makes the record unreadable. The result is an empty list, not a return to
  // `Ancienne` in the preferences.
  settings.set('printers', writePrinters([somePrinter()]).replace('"Comptoir"', 'null'))
  expect(printers.loadPrinters()).toEqual([])
})

const kitchen = somePrinter({ id: 'kitchen', role: 'kitchen' })
const counter = somePrinter({ id: 'counter' })
/**
 * The mark added to the id tells the default copy from the plain one in the results below.
 */
const byDefault = (printer: PrinterConfig) => ({ ...printer, id: `${printer.id}!`, isDefault: true })

// The receipt role counts before the default: a default kitchen printer loses to a plain counter
// printer. Only without a counter printer does the kitchen's default win, then any kitchen
// printer.
test.each([
  [[], undefined],
  [[byDefault(kitchen), counter], 'counter'],
  [[counter, byDefault(counter), byDefault(counter)], 'counter!'],
  [[kitchen, byDefault(kitchen)], 'kitchen!'],
  [[kitchen], 'kitchen'],
])('sale tickets go to the printer of the counter (%#)', (list, id) => expect(choosePrinter(list)?.id).toBe(id))

test('what is sent to a network printer at once arrives whole, one after the other', async () => {
  const { port, jobs, mostOpen } = await testPrinter()
  const printer = somePrinter({ port })
  const long = new Uint8Array(300_000).fill(0x41)
  // The first two reach the queue in the same turn, while the receipt has to be built first. That
  // is why the jobs are expected in this order.
  const results = await Promise.all([
    printers.print(printer, long, 'Rapport imprimé'),
    printers.openCashDrawer({ ...printer, drawerPin: 5 }),
    printers.printReceiptOn(printer, sale),
  ])
  expect(results.map(({ message }) => message)).toEqual([
    'Rapport imprimé',
    'Tiroir-caisse ouvert',
    'Impression reussie',
  ])
  // Sending can be over before the test printer has noted the last job.
  await vi.waitFor(() => expect(jobs).toHaveLength(3))
  expect(mostOpen()).toBe(1)
  // The four extra bytes are `opening`.
  expect(jobs[0]).toHaveLength(long.length + 4)
  // After the opening comes the drawer pulse, whose third byte is 31 for pin 5. The drawers of the
  // other tests get 30.
  expect(jobs[1]?.toString('hex')).toBe('1b401c2e1b70313330')
  expect(linesOnPaper(jobs[2]!)).toContain('TOTAL                   500 FCFA')
})

test('why nothing prints is said', async () => {
  const off = somePrinter({ port: 1 })
  const message = async (result: Promise<{ success: boolean; message: string }>) => {
    const { success, message } = await result
    expect(success).toBe(false)
    return message
  }
  expect(await message(printers.printReceiptOn(off, sale))).toBe('Echec connexion: Error. Printer connection timeout')
  // The port is beyond 65535, so no connection can even be tried, yet the answer has to be the
  // same kind of failure as for a printer that is off.
  expect(await message(printers.openCashDrawer({ ...off, port: 91_000 }))).toBe('Echec connexion')
  // The accent shows that this is the fallback text in `send`; the drawer brings its own wording.
  expect(await message(printers.print(off, new Uint8Array(), ''))).toBe('Échec connexion')
  expect(await message(printers.printReceiptOn(somePrinter({ port: null }), sale))).toBe(
    'Configuration reseau incomplete',
  )
})

test('an installed printer gets what one of the network gets, and says alone why it fails', async () => {
  const jobs: string[] = []
  let open = 0
  const printSystem = {
    async print(printer: string, title: string, bytes: Uint8Array, limit: AbortSignal) {
      // The count at the start would be 2 if two jobs overlapped. Nine bytes are enough for the
      // opening, which has four, and a drawer pulse, which has five.
      jobs.push(`${++open} ${printer} ${title} ${Buffer.from(bytes).toString('hex', 0, 9)}`)
      await setTimeout(5)
      open--
      // The check never comes true, so this waits until `limit` is aborted and then fails as a
      // stopped printer would.
      if (printer === 'Eteinte' && !(await comesTrue(async () => false, limit))) throw new Error('Imprimante arrêtée')
    },
  } as Partial<PrintSystem> as PrintSystem
  printers = new PrinterService(settings, preferences, () => ({ address: '' }), {} as BluetoothChannel, printSystem)
  const usb = somePrinter({ connectionType: 'usb', usbPath: 'Ticket' })
  const results = await Promise.all([
    printers.openCashDrawer(usb),
    printers.print(usb, Uint8Array.of(0x41), 'Bon imprimé'),
    printers.printReceiptOn(usb, sale, { withDrawer: true }),
  ])
  expect(results.map(({ message }) => message)).toEqual(['Tiroir-caisse ouvert', 'Bon imprimé', 'Impression reussie'])
  expect(jobs).toEqual([
    '1 Ticket Korvalo - Tiroir-caisse 1b401c2e1b70303330',
    '1 Ticket Korvalo - Korvalo 1b401c2e41',
    '1 Ticket Korvalo - Ticket TKT1 1b401c2e1b70303330',
  ])

  // Nothing waits longer for its printer than a seller does, nor than the till itself.
  const off = { ...usb, usbPath: 'Eteinte' }
  const stopped = { success: false, message: 'Imprimante arrêtée' }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const late = printers.openCashDrawer(off)
  // A drawer pulse has no line feed, so `patienceFor` gives its minimum of 8000 ms.
  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  expect(await late).toEqual(stopped)
  const waiting = printers.printReceiptOn(off, sale)
  // The link was built on an empty channel object, so its own closing is replaced here.
  vi.spyOn(printers.link, 'close').mockResolvedValue(true)
  // Closing allows the waiting ticket one second, well short of its patience of at least eight,
  // and then aborts it.
  await printers.close()
  expect(await waiting).toEqual(stopped)
})

test('a printer that takes nothing any more is given up', async () => {
  // Accepted sockets stay paused, so the server reads nothing and the buffers between the two ends
  // fill up.
  const server = createServer({ pauseOnConnect: true }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  const { port } = server.address() as AddressInfo
  // It has to be far more than the socket buffers can hold, or the whole of it would count as
  // sent.
  const endless = new Uint8Array(20_000_000)
  await expect(sendOverNetwork(somePrinter({ port }), endless, 100)).rejects.toThrow('Imprimante bloquée')
})

test('a printer that hangs up has printed what it took, and no more', async () => {
  // The connection is reset at the first data. A short ticket has already been handed over whole
  // by then, but the 20 MB job below is cut off in the middle.
  const server = createServer(socket => socket.once('data', () => socket.resetAndDestroy())).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  const { port } = server.address() as AddressInfo
  const printer = somePrinter({ port })
  expect(await printers.printReceiptOn(printer, sale)).toEqual({ success: true, message: 'Impression reussie' })
  const message = 'Erreur: Connexion à l’imprimante coupée'
  expect(await printers.print(printer, new Uint8Array(20_000_000), '')).toEqual({ success: false, message })
})

test('a printer that refuses while it prints is asked again', async () => {
  const server = createServer(socket => {
    server.close()
    // Unless the data is read, the end of the connection isn't noticed and `close` doesn't come.
    socket.resume()
    // From the first connection until 300 ms after it closes, nothing listens on the port, and new
    // connections are refused.
    socket.on('close', () => void setTimeout(300).then(() => server.listen(port, '127.0.0.1')))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  const { port } = server.address() as AddressInfo
  // The second round starts while the port is still refusing, so it succeeds only if the
  // connection is tried again.
  for (const _ of ['ticket', 'drawer']) {
    expect((await printers.openCashDrawer(somePrinter({ port }))).message).toBe('Tiroir-caisse ouvert')
  }
})

test('a sale in cash opens the drawer, with the ticket or without one', async () => {
  const { port, jobs } = await testPrinter()
  const receipts = new ReceiptPrintJobs(printers)
  await receipts.printWithDrawer(1, sale, true)
  expect(receipts.statusOf(1)).toEqual({ outcome: 'noPrinter' })

  settings.set('printers', writePrinters([somePrinter({ port, openDrawer: true })]))
  const pulse = '1b70303330'
  await receipts.printWithDrawer(2, sale, true)
  await receipts.printWithDrawer(3, sale, false)
  await receipts.printWithDrawer(4, undefined, true)
  // With neither a ticket nor a drawer to open nothing is sent, which is why five sales leave only
  // three jobs.
  await receipts.printWithDrawer(5, undefined, false)
  expect([2, 3, 4].map(id => receipts.statusOf(id)?.outcome)).toEqual(['printed', 'printed', 'disabled'])
  await vi.waitFor(() => expect(jobs).toHaveLength(3))
  const [withDrawer, without, drawerAlone] = jobs.map(job => job.toString('hex'))
  // The pulse stands directly after the opening, before the first command of the ticket itself.
  expect(withDrawer).toMatch(new RegExp(`^1b401c2e${pulse}1b`))
  expect(without).not.toContain(pulse)
  expect(drawerAlone).toBe(`1b401c2e${pulse}`)
})

test('a ticket that failed is printed on the printer as it was put right since', async () => {
  const { port } = await testPrinter()
  const receipts = new ReceiptPrintJobs(printers)
  settings.set('printers', writePrinters([somePrinter({ port: 1 })]))
  await receipts.printWithDrawer(1, sale, false)
  expect(receipts.statusOf(1)?.outcome).toBe('failed')
  // The second try has to look the printer up again; with the one from the failed try it would
  // still go to port 1.
  settings.set('printers', writePrinters([somePrinter({ port })]))
  await receipts.printAgain(1)
  expect(receipts.statusOf(1)?.outcome).toBe('printed')
})
