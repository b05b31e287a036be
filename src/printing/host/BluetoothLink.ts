/*
 * Prints over Bluetooth and keeps track of the single link the device can hold. Public calls that
 * connect, write or disconnect enter the queue, while the private methods run inside it and call
 * each other directly. `connectedAddress` remembers where the open link leads, which the channel
 * itself doesn't say. Changes pass through postLinkState, which drops those of other printers, and
 * publish, which drops repetitions. Failures of the channel become false, and printing turns them
 * into a message for the user.
 */
import type { PrinterConfig } from '../PrinterConfig'
import type { PrinterLinkState, PrinterLinkStatus, PrintResult } from '../PrinterLink'
import type { BluetoothChannel } from './BluetoothChannel'
import { Queue } from './Queue'

const printerTimeouts = { connect: 20_000, call: 4000 }
/**
 * Grows with the ticket: 500 bytes get 10 s, 3000 bytes get 14 s.
 */
const writeTimeout = (bytes: Uint8Array) => 10_000 + 2000 * Math.floor(bytes.length / 1024)
/** A printer that has just been linked loses what comes at once. */
const settling = 300

const switchedOff = 'Bluetooth désactivé : activez-le puis réessayez'
const unreachable = 'Imprimante Bluetooth injoignable : vérifiez qu’elle est allumée, chargée et à portée'

interface BluetoothSending {
  successMessage: string
  /** False for a printer that is needed now and then: the receipt printer gets the link back sooner. */
  keepConnected?: boolean
  resetLink?: boolean
}

/**
 * The one Bluetooth link of the device. Everything that uses it stands in one queue, and what happens to the link of
 * the active printer is told.
 */
export class BluetoothLink {
  private readonly queue = new Queue()
  /**
   * Only its link is reported; tickets can go to other addresses as well.
   */
  private activePrinter?: PrinterConfig
  /**
   * Set once a link is open, and cleared before it is closed or when it is found to be lost.
   */
  private connectedAddress?: string
  private state: PrinterLinkState = { status: 'none' }

  constructor(
    private readonly channel: BluetoothChannel,
    private readonly tell: (state: PrinterLinkState) => void,
  ) {
    channel.onLinkLost = address => this.onLinkLost(address)
  }

  get linkState(): PrinterLinkState {
    return this.state
  }

  get hasActivePrinter(): boolean {
    return this.activePrinter !== undefined
  }

  /** Follows the link to this printer; to none when it isn't reached by Bluetooth. */
  setActivePrinter(printer?: PrinterConfig): void {
    this.activePrinter = printer?.connectionType === 'bluetooth' && printer.bluetoothAddress ? printer : undefined
    if (!this.activePrinter) return this.publish({ status: 'none' })
    // A ticket may already have opened the link to this printer, which is then "connected" from
    // the start.
    const isConnected = sameAddress(this.connectedAddress, this.activePrinter.bluetoothAddress)
    this.publish({ status: isConnected ? 'connected' : 'idle', printerName: this.activePrinter.name })
  }

  async connectBluetooth(forceReset: boolean): Promise<boolean> {
    // Read before queueing, so a change of active printer meanwhile doesn't redirect this attempt.
    const address = this.activePrinter?.bluetoothAddress
    return address ? this.queue.run(() => this.connect(address, forceReset)) : false
  }

  /**
   * Runs inside the queue. Awaiting another queued job from here would wait for itself, which is
   * why the private disconnect is called and not disconnectBluetooth.
   */
  private async connect(address: string, forceReset: boolean): Promise<boolean> {
    if (forceReset) await this.resetLink()
    else if (this.connectedAddress === address) {
      // The remembered address is enough here; unlike write, this doesn't ask the channel whether
      // the link is still open.
      this.postLinkState(address, 'connected')
      return true
    } else if (this.connectedAddress) await this.disconnect()
    this.postLinkState(address, 'connecting')
    if (!(await this.isBluetoothEnabled(address))) return false
    if (await this.openLink(address)) return true
    // An attempt given up after its time isn't cancelled by that, so the channel is told to drop
    // it. No "idle" is told, as no address is remembered at this point.
    await this.disconnect()
    this.postLinkState(address, 'unreachable', unreachable)
    return false
  }

  printBluetooth(address: string | null, bytes: Uint8Array, sending: BluetoothSending): Promise<PrintResult> {
    if (!address) return Promise.resolve({ success: false, message: 'Adresse Bluetooth non configurée' })
    return this.queue.run(() => this.write(address, bytes, sending))
  }

  private async write(address: string, bytes: Uint8Array, sending: BluetoothSending): Promise<PrintResult> {
    const { successMessage, keepConnected = true, resetLink = false } = sending
    if (!(await this.isBluetoothEnabled(address))) return { success: false, message: switchedOff }
    if (resetLink) await this.resetLink()
    let message = unreachable
    // Two attempts: the first may fail on a link that had died unnoticed, the second starts from a
    // fresh one.
    for (const isLastAttempt of [false, true]) {
      if (!(await this.isLinkedTo(address)) && !(await this.linkForWriting(address))) {
        await (isLastAttempt ? this.disconnect() : this.resetLink())
        // The first attempt may have ended in a failed write; the user is told what stopped the
        // last one.
        message = unreachable
        continue
      }
      if (await this.bluetoothCall(writeTimeout(bytes), () => this.channel.writeBytes(bytes))) {
        if (!keepConnected) await this.disconnect()
        return { success: true, message: successMessage }
      }
      // Without this the second attempt would find the link open and write to it again. The whole
      // ticket is sent anew.
      await this.disconnect()
      message = 'Échec de l’envoi à l’imprimante Bluetooth'
    }
    // Told after the last disconnect, whose "idle" would otherwise hide the reason.
    this.postLinkState(address, 'unreachable', message)
    return { success: false, message }
  }

  /** Closes a link that leads elsewhere. */
  private async isLinkedTo(address: string): Promise<boolean> {
    const isLinked = await this.bluetoothCall(printerTimeouts.call, () => this.channel.connectionStatus())
    // Both are needed: the channel knows that some link is open, and the address tells which one.
    if (isLinked && this.connectedAddress === address) return true
    if (isLinked) await this.disconnect()
    else this.connectedAddress = undefined
    return false
  }

  private async linkForWriting(address: string): Promise<boolean> {
    this.postLinkState(address, 'connecting')
    if (!(await this.openLink(address))) return false
    // Only a new link waits; further tickets over an open one are written at once.
    await new Promise(resolve => setTimeout(resolve, settling))
    return true
  }

  private async openLink(address: string): Promise<boolean> {
    if (!(await this.bluetoothCall(printerTimeouts.connect, () => this.channel.connect(address)))) return false
    this.connectedAddress = address
    this.postLinkState(address, 'connected')
    return true
  }

  private async isBluetoothEnabled(address: string): Promise<boolean> {
    const isEnabled = await this.bluetoothCall(printerTimeouts.call, () => this.channel.bluetoothEnabled())
    if (!isEnabled) this.postLinkState(address, 'unreachable', switchedOff)
    return isEnabled
  }

  /** Once whatever is printing has ended. */
  disconnectBluetooth(): Promise<void> {
    return this.queue.run(() => this.disconnect())
  }

  /** At once: who leaves doesn't wait for a printer that is off. */
  close(): Promise<boolean> {
    return this.channel.disconnect()
  }

  private async disconnect(): Promise<void> {
    // Read first, because resetLink forgets it. Without an earlier link there is nothing to tell.
    const address = this.connectedAddress
    await this.resetLink()
    if (address) this.postLinkState(address, 'idle')
  }

  private async resetLink(): Promise<void> {
    // Forgotten before the call, so that even a disconnect that fails or never answers leaves no
    // link to be relied on.
    this.connectedAddress = undefined
    await this.bluetoothCall(printerTimeouts.call, () => this.channel.disconnect())
  }

  private onLinkLost(address: string): void {
    // The loss of another printer's link leaves the remembered one as it is.
    if (sameAddress(this.connectedAddress, address)) this.connectedAddress = undefined
    this.postLinkState(address, 'unreachable', 'Liaison perdue : imprimante éteinte ou hors de portée')
  }

  /** A call that never answers, or fails, counts as a no. */
  private async bluetoothCall(timeout: number, call: () => Promise<boolean>): Promise<boolean> {
    let timer: NodeJS.Timeout | undefined
    // Never resolves, only rejects, so it can end the race below but never win it with an answer.
    // The call itself goes on, and a late answer is ignored.
    const silence = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error(`sans réponse après ${timeout / 1000} s`)), timeout)
    })
    try {
      return await Promise.race([call(), silence])
    } catch (error) {
      console.error(`Bluetooth : ${error}`)
      return false
    } finally {
      // Otherwise the timer of an answered call would run on for its full time, up to 20 s for a
      // connect.
      clearTimeout(timer)
    }
  }

  /** What happens to any other printer's link isn't told. */
  private postLinkState(address: string, status: PrinterLinkStatus, message?: string): void {
    const printer = this.activePrinter
    if (sameAddress(printer?.bluetoothAddress, address)) this.publish({ status, printerName: printer?.name, message })
  }

  private publish(state: PrinterLinkState): void {
    const { status, printerName, message } = this.state
    // The same status with another message still counts as a change.
    if (state.status === status && state.printerName === printerName && state.message === message) return
    // Stored before telling, so a listener that reads linkState sees the new state.
    this.state = state
    this.tell(state)
  }
}

function sameAddress(one?: string | null, other?: string | null): boolean {
  // Two missing addresses are not the same one; otherwise a printer without an address would match
  // a link that isn't there. Capitals don't count: "AA:BB" equals "aa:bb".
  return Boolean(one && other) && one?.toLowerCase() === other?.toLowerCase()
}
