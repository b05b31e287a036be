import { addExtension, Packr } from 'msgpackr'
import type { Topic } from './topics'

/** Marks a call that is to be carried out once, however often it is sent. */
export interface SentRecording {
  key: string
  /** It was sent before with other values, without an answer: if those were recorded, nobody may take them for these. */
  isChanged?: boolean
}

/** What the page may ask of the host: a method of a service, by its name. */
export interface HostSide {
  call(service: string, method: string, args: unknown[], recording?: SentRecording): Promise<unknown>
}

/** What the host tells a page without being asked. */
export interface PageSide {
  /** All that a commit has changed, together: a query that shows two of its topics is read once. */
  changed(changes: Change[]): void
}

/** The rows of a topic; without ids, anything of it may have changed. */
export type Change = [topic: Topic, ids: number[] | undefined]

// An error crosses with its class name and its message only: a stack would name files of the till.
addExtension({
  Class: Error,
  type: 0x45,
  write: (error: Error) => [error.name, error.message],
  read: ([name, message]: [string, string]) => Object.assign(new Error(message), { name }),
})

const packr = new Packr({ useRecords: true, encodeUndefinedAsNil: false })

export const encode = (message: unknown): Uint8Array => packr.pack(message)
export const decode = (bytes: Uint8Array): unknown => packr.unpack(bytes)
