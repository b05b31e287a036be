import { hostname } from 'node:os'
import { withinTime } from '../../common/withinTime'

/** The server, or the way to it, has failed. The message ends the sentence that the user reads. */
export class ServerFault extends Error {
  override name = 'ServerFault'
}

export interface ServerRequest {
  /** Sent as JSON, by POST. */
  body?: unknown
  /** All of them, unless they are named. */
  headers?: readonly Header[]
  /** Those that this request alone carries. */
  ownHeaders?: Record<string, string>
  seconds: number
}

export interface ServerAnswer {
  status: number
  /** What the JSON holds; undefined when it is none. */
  body: unknown
}

/** A header carries no accents. */
const deviceName = hostname().replace(/[^ -~]/g, '?') || 'Unknown Device'

const fixedHeaders = {
  'Content-Type': 'application/json',
  Accept: 'application/json',
  'X-Product': 'korvalo',
  'X-Api-Key': '',
  'X-Device-Id': '',
  'X-Device-Name': deviceName,
  // What the server goes by, whatever is installed here.
  'X-App-Version': '1.1.2',
  'X-Platform': 'android',
}
type Header = keyof typeof fixedHeaders

/** Requests to the maker's server. The key goes there alone: no redirection takes it elsewhere. */
export class ServerClient {
  private readonly ending = new AbortController()

  constructor(
    readonly url: string,
    private readonly apiKey: string,
    private readonly deviceId: string,
  ) {}

  async request(path: string, { body, headers, ownHeaders, seconds }: ServerRequest): Promise<ServerAnswer> {
    const send = async (signal: AbortSignal) => {
      const response = await fetch(this.url + path, {
        method: body === undefined ? 'GET' : 'POST',
        body: body === undefined ? undefined : JSON.stringify(body),
        headers: { ...this.headers(headers), ...ownHeaders },
        redirect: 'manual',
        signal,
      })
      return { status: response.status, body: jsonIn(await response.arrayBuffer()) }
    }
    try {
      return await withinTime(seconds * 1000, this.ending.signal, send, new Error(silent))
    } catch (error) {
      throw new ServerFault(causeOf(error as Error))
    }
  }

  private headers(names: readonly Header[] = Object.keys(fixedHeaders) as Header[]): Record<string, string> {
    const headers = { ...fixedHeaders, 'X-Api-Key': this.apiKey, 'X-Device-Id': this.deviceId }
    return Object.fromEntries(names.map(name => [name, headers[name]]))
  }

  async ping(): Promise<boolean> {
    try {
      return (await this.request('/ping', { headers: [], seconds: 5 })).status === 200
    } catch {
      return false
    }
  }

  get isClosed(): boolean {
    return this.ending.signal.aborted
  }

  /** Between two steps of long work: what is left is done after the next start. */
  refuseWhenClosed(): void {
    this.ending.signal.throwIfAborted()
  }

  /** Nobody is to hear of what fails because the host stops. */
  logFault(text: string): void {
    if (!this.isClosed) console.error(text)
  }

  /** Ends every request, and those to come. */
  close(): void {
    this.ending.abort()
  }
}

function jsonIn(bytes: ArrayBuffer): unknown {
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
  } catch {
    return undefined
  }
}

/** In words for whoever stands at the till, who may be able to help it. */
function causeOf(error: Error): string {
  const cause = error.cause as NodeJS.ErrnoException | undefined
  // That of several addresses tried in vain has no message.
  return causes[cause?.code ?? ''] ?? (cause?.message || error.message)
}

const offline = 'pas de connexion internet'
const silent = 'le serveur ne répond pas'
const wrongDate = "vérifiez la date et l'heure de la caisse"

const causes: Record<string, string> = {
  ENOTFOUND: offline,
  EAI_AGAIN: offline,
  ENETUNREACH: offline,
  EHOSTUNREACH: offline,
  ECONNREFUSED: silent,
  ECONNRESET: silent,
  ETIMEDOUT: silent,
  UND_ERR_CONNECT_TIMEOUT: silent,
  UND_ERR_SOCKET: silent,
  CERT_HAS_EXPIRED: wrongDate,
  CERT_NOT_YET_VALID: wrongDate,
}
