import type { PrinterConfig } from '../PrinterConfig'
import type { PrinterLinkStatus } from '../PrinterLink'
import type { BluetoothLink } from './BluetoothLink'

/** An unreachable printer is tried again after so long, the last delay for ever: it may stay off overnight. */
const backOff = [5000, 15_000, 30_000, 60_000, 120_000]
const afterStart = 1000
const afterIdle = 3000

/** Keeps the Bluetooth link to the receipt printer up, so that a ticket needn't wait for it. */
export class PrinterReconnector {
  private started = false
  private timer?: NodeJS.Timeout
  private attempt = 0
  private busy = false
  private lastStatus?: PrinterLinkStatus

  constructor(
    private readonly link: BluetoothLink,
    private readonly receiptPrinter: () => PrinterConfig | undefined,
  ) {}

  /** Again after each change of the printers. */
  start(): void {
    this.started = true
    this.refreshActivePrinter()
    this.attempt = 0
    this.schedule(afterStart)
  }

  stop(): void {
    this.started = false
    clearTimeout(this.timer)
  }

  /** Somebody asks for it: at once, with a fresh link. */
  reconnectNow(): Promise<boolean> {
    this.cancel()
    this.attempt = 0
    if (!this.link.hasActivePrinter) this.refreshActivePrinter()
    return this.tryConnect(true)
  }

  private refreshActivePrinter(): void {
    this.link.setActivePrinter(this.receiptPrinter())
  }

  onLinkStateChanged(status: PrinterLinkStatus): void {
    const isNews = status !== this.lastStatus
    this.lastStatus = status
    if (!this.started || !isNews) return
    if (status === 'unreachable') {
      const delay = backOff[Math.min(this.attempt, backOff.length - 1)]!
      this.attempt++
      this.schedule(delay)
    } else if (status === 'connected') {
      this.attempt = 0
      this.cancel()
    } else if (status === 'idle' && !this.timer) this.schedule(afterIdle)
  }

  private schedule(delay: number): void {
    if (!this.started || !this.link.hasActivePrinter) return
    this.cancel()
    this.timer = setTimeout(() => {
      this.timer = undefined
      this.tryConnect(this.attempt === 1)
    }, delay)
  }

  private cancel(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }

  /** Attempts don't pile up behind a long ticket. */
  private async tryConnect(forceReset: boolean): Promise<boolean> {
    if (this.busy) return false
    this.busy = true
    try {
      return await this.link.connectBluetooth(forceReset)
    } finally {
      this.busy = false
    }
  }
}
