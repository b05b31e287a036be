import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { onTestFinished } from 'vitest'
import type { PrinterConfig } from '../PrinterConfig'

/** For tests: a printer of the shop; another kind with these changes. */
export const somePrinter = (changes: Partial<PrinterConfig> = {}): PrinterConfig => ({
  id: '1',
  name: 'Comptoir',
  connectionType: 'network',
  ipAddress: '127.0.0.1',
  port: 9100,
  bluetoothAddress: null,
  bluetoothName: null,
  usbPath: null,
  paperSize: 'mm58',
  isDefault: false,
  openDrawer: false,
  drawerPin: 2,
  bluetoothFastWrite: true,
  role: 'receipt',
  ...changes,
})

/** For tests: a network printer, which keeps what it gets, job by job. */
export async function testPrinter(whenDone: (close: () => void) => void = onTestFinished) {
  const jobs: Buffer[] = []
  let open = 0
  let mostOpen = 0
  const server = createServer(socket => {
    mostOpen = Math.max(mostOpen, ++open)
    const parts: Buffer[] = []
    socket.on('data', part => parts.push(part))
    socket.on('close', () => {
      open--
      jobs.push(Buffer.concat(parts))
    })
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  whenDone(() => server.close())
  return { jobs, port: (server.address() as AddressInfo).port, mostOpen: () => mostOpen }
}
