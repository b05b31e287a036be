/*
 * Lists printers and prints raw tickets by running lpstat, lp and cancel and reading their
 * answers. Printing hands the bytes to lp, takes the job's name from the answer and watches the
 * queue until the job has left it or the limit is reached. A job still waiting by then is
 * cancelled and reported as an error. All commands go through `run`, which gives the exit result
 * and both outputs and rejects only when the command can't be started.
 */
import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'
import { comesTrue, notInstalled, notTaken, type PrintSystem } from './PrintSystem'

/** The print system of Linux and macOS, through its own commands. */
export class Cups implements PrintSystem {
  async installedPrinters(): Promise<string[]> {
    return linesOf(await run('lpstat', ['-e']))
  }

  async defaultPrinter(): Promise<string | undefined> {
    // Without a default the line is missing and the answer is undefined.
    return /^system default destination: (.+)$/m.exec((await run('lpstat', ['-d'])).answer)?.[1]
  }

  async print(printer: string, title: string, bytes: Uint8Array, limit: AbortSignal): Promise<void> {
    // "raw" keeps CUPS from converting the bytes, which are already in the printer's own language.
    const { answer, fault } = await run('lp', ['-d', printer, '-t', title, '-o', 'raw'], bytes)
    // From "request id is Ticket-12 (1 file(s))" this takes "Ticket-12".
    const job = /request id is (\S+)/.exec(answer)?.[1]
    if (!job) throw new Error(fault.includes('not accepting') ? notStarted : notInstalled(printer))
    const hasLeft = async () => {
      const queue = await run('lpstat', ['-o', printer])
      // A query that failed proves nothing, so it doesn't count as having left. The space after
      // the job's name keeps Ticket-1 from matching Ticket-12.
      return queue.succeeded && !linesOf(queue).some(line => line.startsWith(`${job} `))
    }
    if (await comesTrue(hasLeft, limit)) return
    // One that can't be taken back has just been printed.
    if (!(await run('cancel', [job])).succeeded && (await hasLeft())) return
    // Asked only after the job has been cancelled, to choose the message.
    const isStopped = (await run('lpstat', ['-p', printer])).answer.includes(' disabled ')
    throw new Error(isStopped ? notStarted : notTaken)
  }
}

const notStarted = 'Imprimante en pause : relancez-la dans les réglages d’impression du PC'

interface Outcome {
  succeeded: boolean
  answer: string
  fault: string
}

const linesOf = ({ answer }: Outcome) => answer.split('\n').filter(Boolean)

/** Without a shell, which would read more into a name than is meant. */
async function run(command: string, args: string[], input: Uint8Array = new Uint8Array()): Promise<Outcome> {
  // LC_ALL=C makes the commands answer in English whatever the PC's language, as the texts
  // searched for above require.
  const program = spawn(command, args, { env: { ...process.env, LC_ALL: 'C' } })
  const ended = new Promise<boolean>((resolve, reject) => {
    // A refusal resolves to false and doesn't reject, so the caller can still read the fault.
    program.on('close', code => resolve(code === 0))
    program.on('error', () => reject(new Error('Ce PC n’a pas de système d’impression : installez CUPS')))
  })
  // A command that refuses at once reads nothing.
  program.stdin.on('error', () => undefined).end(input)
  // Both outputs are read while the command runs; one that fills an unread pipe would stop and
  // never close.
  const [succeeded, answer, fault] = await Promise.all([ended, text(program.stdout), text(program.stderr)])
  return { succeeded, answer, fault }
}
