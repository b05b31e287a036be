/*
 * Sends raw bytes to a Windows print queue and waits until the job has left it or counts as
 * printed. The functions of winspool.drv are bound through koffi once, and every method awaits
 * that same binding. A print opens the printer, starts a document, writes, ends the document and
 * follows the job by its number, all on one handle that is closed whatever happens. A job that
 * doesn't get through is deleted from the queue, and the last status seen supplies the reason for
 * the error.
 */
import { promisify } from 'node:util'
import { comesTrue, notInstalled, notTaken, type PrintSystem } from './PrintSystem'

/** Its own printers and those of other PCs that were added to it. */
const allPrinters = 2 | 4
const deleteJob = 5
/** A queue may be set to keep what was printed. */
const printed = 0x80 | 0x1000
/**
 * The first match wins, so the order ranks the reasons: a status of 0x60 has both 0x40 and 0x20
 * set and is reported as lacking paper.
 */
const reasons: [status: number, reason: string][] = [
  [0x40, 'Plus de papier dans l’imprimante'],
  [0x20, 'Imprimante éteinte ou débranchée'],
  [0x01, 'Imprimante en pause dans Windows'],
]

/** The print system of Windows, by the names that it gives its functions. */
export class WindowsSpooler implements PrintSystem {
  /**
   * Holds the promise rather than its result, so calls that overlap while loading share one load.
   */
  private loading?: ReturnType<typeof loadSpooler>

  /** Loaded when it is first used: most tills print otherwise. */
  private get spooler() {
    this.loading ??= loadSpooler()
    return this.loading
  }

  async installedPrinters(): Promise<string[]> {
    const { EnumPrinters, namesIn } = await this.spooler
    const [size, count] = [new Uint32Array(1), new Uint32Array(1)]
    let memory = Buffer.alloc(4096)
    // When the memory is too small the call fails and puts the bytes it needs into `size`. The
    // loop then tries again with that much, as often as the list has grown meanwhile. A failure
    // that doesn't ask for more has another cause and gives an empty list.
    while (!(await EnumPrinters(allPrinters, null, 4, memory, memory.length, size, count))) {
      if (size[0]! <= memory.length) return []
      memory = Buffer.alloc(size[0]!)
    }
    return namesIn(memory, count[0]!)
  }

  async defaultPrinter(): Promise<string | undefined> {
    const { GetDefaultPrinter } = await this.spooler
    const name = Buffer.alloc(1024)
    // Counted in characters of two bytes, so 1024 bytes hold 512. Windows puts back the length
    // with the closing null: for a name of 6 letters it is 7, and 2 * (7 - 1) = 12 bytes are read.
    const length = Uint32Array.of(name.length / 2)
    if (!(await GetDefaultPrinter(name, length))) return undefined
    return name.toString('utf16le', 0, 2 * (length[0]! - 1))
  }

  async print(name: string, title: string, bytes: Uint8Array, limit: AbortSignal): Promise<void> {
    const { OpenPrinter, ClosePrinter } = await this.spooler
    const handle = new BigUint64Array(1)
    if (!(await OpenPrinter(name, handle, null))) throw new Error(notInstalled(name))
    const printer = handle[0]!
    try {
      // Must be awaited here: returning the promise alone would close the handle while the job is
      // still being written and followed.
      await this.printOn(printer, title, bytes, limit)
    } finally {
      await ClosePrinter(printer)
    }
  }

  private async printOn(printer: bigint, title: string, bytes: Uint8Array, limit: AbortSignal): Promise<void> {
    const { StartDocPrinter, EndDocPrinter, SetJob } = await this.spooler
    // RAW hands the bytes to the printer as they are, without a driver drawing them. The result is
    // the job's number, or 0 on failure.
    const job = await StartDocPrinter(printer, 1, { pDocName: title, pOutputFile: null, pDatatype: 'RAW' })
    if (!job) throw new Error(notTaken)
    const isWritten = await this.write(printer, bytes)
    // Also after a failed write, so that the document is ended before its job is deleted below.
    await EndDocPrinter(printer)
    // Kept outside `hasLeft` so that the error can tell the state seen last.
    let status: number | undefined
    const hasLeft = async () => {
      status = await this.statusOf(printer, job)
      return status === undefined || (status & printed) !== 0
    }
    if (isWritten && (await comesTrue(hasLeft, limit))) return
    // One that can't be taken back has just been printed.
    if (!(await SetJob(printer, job, 0, null, deleteJob)) && isWritten && (await hasLeft())) return
    // Without a status, or with one that matches no sign, the general message is used.
    throw new Error(reasons.find(([sign]) => (status ?? 0) & sign)?.[1] ?? notTaken)
  }

  private async write(printer: bigint, bytes: Uint8Array): Promise<boolean> {
    const { WritePrinter } = await this.spooler
    const written = new Uint32Array(1)
    // One call may take only a part: if 4096 of 10000 bytes went, the next starts at 4096. A call
    // that takes nothing counts as failed, since the loop would otherwise never advance.
    for (let place = 0; place < bytes.length; place += written[0]!) {
      const rest = bytes.subarray(place)
      if (!(await WritePrinter(printer, rest, rest.length, written)) || !written[0]) return false
    }
    return true
  }

  /** None once the job has left the queue. */
  private async statusOf(printer: bigint, job: number): Promise<number | undefined> {
    const { GetJob, statusIn } = await this.spooler
    const memory = Buffer.alloc(16_384)
    return (await GetJob(printer, job, 1, memory, memory.length, new Uint32Array(1))) ? statusIn(memory) : undefined
  }
}

async function loadSpooler() {
  const { load, struct, pointer, decode } = await import('koffi').catch(() => {
    throw new Error('Il manque à Korvalo le module « koffi », par lequel il imprime dans Windows')
  })
  const library = load('winspool.drv')
  /** Off the main thread: a printer that another PC shares may be slow to answer. */
  const call = (name: string, ...parameters: Parameters<typeof library.func>[3]) =>
    promisify(library.func('__stdcall', name, 'int', parameters).async) as (...values: unknown[]) => Promise<number>
  // Without names: a process takes each only once.
  const documentInfo = struct({ pDocName: 'str16', pOutputFile: 'str16', pDatatype: 'str16' })
  // The order and types of the members fix where each is read, and the size is the step from one
  // printer to the next.
  const printerInfo = struct({ pPrinterName: 'str16', pServerName: 'str16', Attributes: 'uint32' })
  const texts = { pPrinterName: 'str16', pMachineName: 'str16', pUserName: 'str16', pDocument: 'str16' }
  // Everything before `Status` is declared only to put it at its right offset; what follows it in
  // memory isn't needed.
  const jobInfo = struct({ JobId: 'uint32', ...texts, pDatatype: 'str16', pStatus: 'str16', Status: 'uint32' })
  return {
    EnumPrinters: call('EnumPrintersW', 'uint32', 'str16', 'uint32', 'void *', 'uint32', 'void *', 'void *'),
    GetDefaultPrinter: call('GetDefaultPrinterW', 'void *', 'void *'),
    OpenPrinter: call('OpenPrinterW', 'str16', 'void *', 'void *'),
    ClosePrinter: call('ClosePrinter', 'void *'),
    StartDocPrinter: call('StartDocPrinterW', 'void *', 'uint32', pointer(documentInfo)),
    WritePrinter: call('WritePrinter', 'void *', 'void *', 'uint32', 'void *'),
    EndDocPrinter: call('EndDocPrinter', 'void *'),
    GetJob: call('GetJobW', 'void *', 'uint32', 'uint32', 'void *', 'uint32', 'void *'),
    SetJob: call('SetJobW', 'void *', 'uint32', 'uint32', 'void *', 'uint32'),
    // The records lie one after the other at the start of the memory, and their names are reached
    // through pointers, so the buffer must still exist when this runs.
    namesIn: (memory: Buffer, count: number) =>
      Array.from({ length: count }, (_, place) => {
        const info = decode(memory, place * printerInfo.size, printerInfo) as { pPrinterName: string }
        return info.pPrinterName
      }),
    statusIn: (memory: Buffer) => (decode(memory, 0, jobInfo) as { Status: number }).Status,
  }
}
