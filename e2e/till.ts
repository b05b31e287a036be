import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'

export interface Till {
  address: string
  data: string
  port: number
  process: ChildProcess
  stop(): Promise<void>
  /** As a power cut does. */
  kill(): Promise<void>
}

type Environment = Record<string, string>

export const newDataFolder = () => mkdtempSync(join(tmpdir(), 'korvalo-'))

/** Starts a till of its own as the owner would, on fresh data unless a folder is given. */
export async function startTill(environment: Environment = {}): Promise<Till> {
  const data = environment.KORVALO_DATA ?? newDataFolder()
  const { child, output } = run({ KORVALO_DATA: data, KORVALO_PORT: '0', ...environment })
  const address = await new Promise<string>((resolve, reject) => {
    child.stdout?.on('data', () => {
      const found = /http:\S+/.exec(output())
      if (found) resolve(found[0])
    })
    child.once('close', () => reject(new Error(output())))
  })
  // Every journey after that fails, and none of them can say why.
  child.once('close', (code, signal) => {
    if (!child.killed) console.error(`The till ended by itself (${signal ?? code}):\n${output()}`)
  })
  return {
    address,
    data,
    port: Number(new URL(address).port),
    process: child,
    async stop() {
      await end(child)
      if (!environment.KORVALO_DATA) rmSync(data, { recursive: true, force: true })
    },
    kill: () => end(child, 'SIGKILL'),
  }
}

/** Works on the till's own file, once a page has had it opened. */
export function withDatabase<Answer>({ data }: Till, work: (db: Database.Database) => Answer): Answer {
  const db = new Database(join(data, 'documents/korvalo.db'))
  try {
    return work(db)
  } finally {
    db.close()
  }
}

/** For a start that is expected to fail: what it says, and its exit code. */
export async function startInVain(environment: Environment): Promise<{ says: string; code: number | null }> {
  const { child, output } = run(environment)
  const code = await new Promise<number | null>(resolve => child.once('close', resolve))
  return { says: output().trim(), code }
}

function run(environment: Environment) {
  // The page that a till builds is the one that everybody uses from then on.
  const env = { ...process.env, NODE_ENV: 'production', ...environment }
  const child = spawn(process.execPath, ['scripts/start.mjs'], { env })
  let text = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', chunk => {
      text += chunk
    })
  }
  return { child, output: () => text }
}

async function end(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return
  const closed = new Promise(resolve => child.once('close', resolve))
  child.kill(signal)
  await closed
}
