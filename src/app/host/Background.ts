import { existsSync } from 'node:fs'
import { Worker } from 'node:worker_threads'
import { type BirpcReturn, createBirpc } from 'birpc'
import { decode, encode } from '../../link/protocol'
import type { BackgroundTasks } from './backgroundTasks'

type Tasks = BirpcReturn<BackgroundTasks, Record<string, never>>

/**
 * Where the till's own thread hands long work to. The thread begins soon after the shop has opened, or with the first
 * task, and again after a fault.
 */
export class Background {
  private worker?: Worker
  private tasks?: Tasks
  private beginning?: NodeJS.Timeout

  /** The shop's file may be missing still: it is opened by the first task that reads it. */
  constructor(private readonly file: string) {}

  get run(): Tasks {
    this.tasks ??= this.start()
    return this.tasks
  }

  /** The first dashboard takes twice as long as the next: it is read once before anybody asks, after the first page. */
  beginSoon(): void {
    clearTimeout(this.beginning)
    const readAhead = () => this.run.loadDashboard({ seesProfit: true }).catch(() => undefined)
    this.beginning = setTimeout(readAhead, 2000).unref()
  }

  private start(): Tasks {
    const worker = new Worker(program, { workerData: { file: this.file } })
    const tasks = createBirpc<BackgroundTasks, Record<string, never>>(
      {},
      {
        post: message => worker.postMessage(message),
        on: receive => worker.on('message', receive),
        serialize: encode,
        deserialize: decode,
        timeout: -1,
      },
    )
    const end = (cause: Error) => {
      if (this.worker === worker) this.tasks = undefined
      tasks.$close(cause)
    }
    worker.on('error', end)
    worker.on('exit', () => end(new Error('Le travail a été interrompu.')))
    worker.unref()
    this.worker = worker
    return tasks
  }

  /** Lets go of the shop's file. */
  async close(): Promise<void> {
    clearTimeout(this.beginning)
    await this.worker?.terminate()
  }
}

/** Built beside the host; from its sources, it is loaded by a program that understands them. */
const built = new URL('./worker.js', import.meta.url)
const program = existsSync(built) ? built : new URL('../../../scripts/worker.mjs', import.meta.url)
