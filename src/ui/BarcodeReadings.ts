const repeatTime = 2000

/** Tells the codes to handle from those that a camera goes on reading while they stay before it. */
export class BarcodeReadings {
  private lastCode = ''
  private lastTime = 0

  /** The code of a reading, when it is a new one. `now` is in milliseconds. */
  accept(rawValues: string[], now: number): string | undefined {
    const code = rawValues.find(value => value !== '')?.replace(/\s/g, '')
    if (!code || (code === this.lastCode && now - this.lastTime < repeatTime)) return undefined
    this.lastCode = code
    this.lastTime = now
    return code
  }
}
