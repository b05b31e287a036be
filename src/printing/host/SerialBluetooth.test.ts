/*
 * Drives SerialBluetooth through the real serialport library against a pseudo-terminal, so it runs
 * on Linux only. One test takes a link through a refused address, connecting, writing, closing on
 * purpose and losing the printer. The other holds back the opening of a port until the connection
 * has been given up, then checks that the port can be opened again.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SerialBluetooth } from './SerialBluetooth'

const address = 'AA:BB:CC:DD:EE:FF'

/** A terminal, which shows what is written to it: a serial port that needs no cable. */
async function openTerminal() {
  // `tty` prints the terminal's path, which is the first output awaited below; `sleep` then keeps
  // the terminal open for the test.
  const terminal = spawn('script', ['-qfec', 'tty; exec sleep 60', '/dev/null'], { stdio: ['pipe', 'pipe', 'ignore'] })
  onTestFinished(() => void terminal.kill('SIGKILL'))
  const [path] = await once(terminal.stdout, 'data')
  const received: Buffer[] = []
  terminal.stdout.on('data', part => received.push(part))
  return { terminal, path: String(path).trim(), received: () => Buffer.concat(received) }
}

test.runIf(process.platform === 'linux')('a paired printer is reached through its serial port', async () => {
  const { terminal, path, received } = await openTerminal()
  // Looking again after 20 ms instead of 3000 lets the loss be noticed before `waitFor` gives up.
  const bluetooth = new SerialBluetooth(async () => [{ name: '', address, path }], 20)
  const lost = vi.fn()
  bluetooth.onLinkLost = lost

  expect(await bluetooth.connect('00:00:00:00:00:01')).toBe(false)
  expect(await bluetooth.connect(address.toLowerCase())).toBe(true)
  expect(await bluetooth.connectionStatus()).toBe(true)
  // All values from 0 to 255, since a terminal can treat control bytes such as 0x03 or 0x0a
  // specially.
  const everyByte = Uint8Array.from({ length: 256 }, (_, byte) => byte)
  expect(await bluetooth.writeBytes(everyByte)).toBe(true)
  await vi.waitFor(() => expect(received()).toEqual(Buffer.from(everyByte)))

  await bluetooth.disconnect()
  expect([await bluetooth.connectionStatus(), await bluetooth.writeBytes(everyByte)]).toEqual([false, false])
  expect(lost).not.toHaveBeenCalled()

  expect(await bluetooth.connect(address)).toBe(true)
  terminal.kill('SIGKILL')
  await vi.waitFor(() => expect(lost).toHaveBeenCalledWith(address))
})

test.runIf(process.platform === 'linux')('a port that opens when nobody waits any more is given back', async () => {
  const { path } = await openTerminal()
  const bluetooth = new SerialBluetooth(async () => [{ name: '', address, path }])
  const { SerialPort } = await import('serialport')
  const { open } = SerialPort.prototype
  let openAtLast: (() => void) | undefined
  // Only the first opening is held back; the later attempts use the real one.
  vi.spyOn(SerialPort.prototype, 'open').mockImplementationOnce(function (this: InstanceType<typeof SerialPort>, done) {
    openAtLast = () => open.call(this, done)
  })
  const tooLate = bluetooth.connect(address)
  await vi.waitFor(() => expect(openAtLast).toBeDefined())
  await bluetooth.disconnect()
  openAtLast?.()
  expect(await tooLate).toBe(false)
  // The late port is closed without anyone awaiting it, so the first attempts may still find it
  // taken.
  await vi.waitFor(async () => expect(await bluetooth.connect(address)).toBe(true))
  await bluetooth.disconnect()
})
