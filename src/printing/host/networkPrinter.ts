import { connect, type Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import type { PrinterConfig } from '../PrinterConfig'

const initialise = Uint8Array.of(0x1b, 0x40)

/** A printer that takes nothing for so long has stopped: it is off, jammed or out of paper. */
const patience = 8000
/** It ends the connection once it has taken everything; some never do. */
const farewell = 1000

export class NoConnection extends Error {
  override message = 'Error. Printer connection timeout'
}

type Address = Pick<PrinterConfig, 'ipAddress' | 'port'>

/** Over a connection of its own, which is closed once everything is written. */
export async function sendOverNetwork(printer: Address, bytes: Uint8Array, patientFor = patience): Promise<void> {
  const socket = await connectTo(printer, patientFor)
  await closedAfter(socket, bytes)
}

/** Only whether it answers: nothing is printed. */
export async function testNetworkPrinter(ipAddress: string, port: number): Promise<boolean> {
  try {
    await closedAfter(await connectTo({ ipAddress, port }, patience), initialise)
    return true
  } catch (error) {
    console.error(`Erreur test connexion réseau: ${error}`)
    return false
  }
}

/** Since the start. When such a printer refuses, it is busy: some serve one till at a time, until its ticket is out. */
const haveAnswered = new Set<string>()

async function connectTo({ ipAddress, port }: Address, patientFor: number): Promise<Socket> {
  if (!ipAddress || !port) throw new Error('Configuration reseau incomplete')
  if (port > 65_535) throw new NoConnection()
  const address = `${ipAddress}:${port}`
  const patientUntil = Date.now() + patientFor
  for (;;) {
    try {
      const socket = await openSocket(ipAddress, port, patientFor)
      haveAnswered.add(address)
      return socket
    } catch (error) {
      const isBusy = (error as NodeJS.ErrnoException).code === 'ECONNREFUSED' && haveAnswered.has(address)
      if (!isBusy || Date.now() > patientUntil) throw new NoConnection()
      await setTimeout(200)
    }
  }
}

function openSocket(host: string, port: number, patientFor: number): Promise<Socket> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host, port }, () => resolve(socket))
    socket.setTimeout(patientFor)
    socket.on('timeout', () => socket.destroy(socket.writableFinished ? undefined : new Error('Imprimante bloquée')))
    socket.on('error', reject)
    // What the printer says of itself is read: left lying, it would end the connection too early.
    socket.resume()
  })
}

function closedAfter(socket: Socket, bytes: Uint8Array): Promise<void> {
  return new Promise((resolve, reject) => {
    let isWritten = false
    socket.on('error', error => {
      // Some hang up rudely once they have everything.
      if (isWritten) return resolve()
      // The system names its own errors in English.
      reject('code' in error ? new Error('Connexion à l’imprimante coupée') : error)
    })
    socket.on('close', () => resolve())
    socket.write(bytes, error => {
      isWritten = !error
    })
    socket.end(() => socket.setTimeout(farewell))
  })
}
