import { constants } from 'node:fs'
import { access, readdir, readFile } from 'node:fs/promises'
import type { SerialPort } from 'serialport'
import type { PairedDevice } from '../PrinterLink'
import type { BluetoothChannel } from './BluetoothChannel'

/** A paired printer is a serial port of the computer. */
export interface BluetoothPort extends PairedDevice {
  path: string
}

/** The Bluetooth of the till. Nothing else knows of serial ports. */
export class SerialBluetooth implements BluetoothChannel {
  onLinkLost?: (address: string) => void
  private port?: SerialPort

  constructor(
    private readonly listPorts = bluetoothPorts,
    private readonly lookAgainAfter = 3000,
  ) {}

  async bluetoothEnabled(): Promise<boolean> {
    return process.platform === 'linux' ? hasLinuxAdapter() : (await this.listPorts()).length > 0
  }

  async listPairedDevices(): Promise<PairedDevice[]> {
    return (await this.listPorts()).map(({ name, address }) => ({ name, address }))
  }

  /** The system may keep its serial ports from this program. */
  async isPermitted(): Promise<boolean> {
    if (process.platform !== 'linux') return true
    const ports = await this.listPorts()
    const uses = await Promise.allSettled(ports.map(({ path }) => access(path, constants.R_OK | constants.W_OK)))
    return uses.every(({ status }) => status === 'fulfilled')
  }

  async connect(address: string): Promise<boolean> {
    await this.disconnect()
    const path = (await this.listPorts()).find(port => port.address.toLowerCase() === address.toLowerCase())?.path
    if (!path) return false
    // Loaded when the first such printer is used: most shops have none.
    const { SerialPort } = await import('serialport')
    const port = new SerialPort({ path, baudRate: 9600, autoOpen: false })
    this.port = port
    port.on('error', error => console.error(`Bluetooth : ${error}`))
    const isOpen = await succeeds(done => port.open(done))
    // Nobody may be waiting for it any more: left open, it would refuse every later attempt.
    if (isOpen && this.port !== port) port.close()
    if (!isOpen || !(await hasCarrier(port)) || this.port !== port) return false
    await this.watch(port, address)
    return true
  }

  /** A port whose printer has gone answers otherwise than before. Nothing is read from it: that would never end then. */
  private async watch(port: SerialPort, address: string): Promise<void> {
    const asLinked = await stateOf(port)
    const timer = setInterval(async () => {
      const isThere = (await stateOf(port)) === asLinked
      if (isThere && this.port === port) return
      clearInterval(timer)
      if (this.port !== port) return
      await this.disconnect()
      this.onLinkLost?.(address)
    }, this.lookAgainAfter)
  }

  async connectionStatus(): Promise<boolean> {
    return this.port?.isOpen ?? false
  }

  async writeBytes(bytes: Uint8Array): Promise<boolean> {
    const { port } = this
    if (!port?.isOpen) return false
    return (await succeeds(done => port.write(Buffer.from(bytes), done))) && succeeds(done => port.drain(done))
  }

  async disconnect(): Promise<boolean> {
    const { port } = this
    this.port = undefined
    return port?.isOpen ? succeeds(done => port.close(done)) : true
  }
}

const succeeds = (work: (done: (error?: Error | null) => void) => void): Promise<boolean> =>
  new Promise(resolve => work(error => resolve(!error)))

/** Whether the printer has set one of the port's lines; for a port without any, what it says instead. */
const stateOf = (port: SerialPort): Promise<boolean | string> =>
  new Promise(resolve => port.get((error, lines) => resolve(error?.message ?? Object.values(lines!).includes(true))))

/** The port opens at once, the printer answers later. */
async function hasCarrier(port: SerialPort): Promise<boolean> {
  while (port.isOpen) {
    if (await stateOf(port)) return true
    await new Promise(resolve => setTimeout(resolve, 100))
  }
  return false
}

async function bluetoothPorts(): Promise<BluetoothPort[]> {
  return process.platform === 'linux' ? linuxPorts() : otherPorts()
}

const terminals = '/sys/class/tty'
const adapters = '/sys/class/bluetooth'

/** Ports that a printer's address was bound to. */
async function linuxPorts(): Promise<BluetoothPort[]> {
  const names = (await readdir(terminals)).filter(name => name.startsWith('rfcomm'))
  return Promise.all(
    names.map(async name => {
      const address = await readFile(`${terminals}/${name}/address`, 'latin1')
      return { name: '', address: address.trim(), path: `/dev/${name}` }
    }),
  )
}

async function hasLinuxAdapter(): Promise<boolean> {
  const names = await readdir(adapters).catch(() => [])
  const isOn = async (name: string) => {
    const switches = (await readdir(`${adapters}/${name}`)).filter(file => file.startsWith('rfkill'))
    const states = await Promise.all(switches.map(file => readFile(`${adapters}/${name}/${file}/state`, 'latin1')))
    return states.every(state => state.trim() === '1')
  }
  return (await Promise.all(names.filter(name => /^hci\d+$/.test(name)).map(isOn))).includes(true)
}

/** Windows tells the address in the id of the port; that of a port for incoming calls is all zeros. */
async function otherPorts(): Promise<BluetoothPort[]> {
  const { SerialPort } = await import('serialport')
  const ports: (Awaited<ReturnType<typeof SerialPort.list>>[number] & { friendlyName?: string })[] =
    await SerialPort.list()
  return ports.flatMap(({ path, pnpId, friendlyName }) => {
    const digits = /^BTHENUM\\.*[&_]([0-9A-F]{12})_/i.exec(pnpId ?? '')?.[1]
    if (!digits || Number(`0x${digits}`) === 0) return []
    return { name: friendlyName ?? path, address: digits.match(/../g)!.join(':').toUpperCase(), path }
  })
}
