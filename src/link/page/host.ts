import { useState } from 'react'
import type { CallableServices } from '../../app/host/callRules'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { encode, type HostSide } from '../protocol'
import { recordedBefore } from '../recordedBefore'
import { signedOut } from '../signedOut'
import { sendCall } from './openLink'

type Remote<Service> = {
  [Name in keyof Service as Service[Name] extends (...args: never[]) => unknown ? Name : never]: Service[Name] extends (
    ...args: infer Arguments
  ) => infer Result
    ? (...args: Arguments) => Promise<Awaited<Result>>
    : never
}
export type Host = { [Name in keyof CallableServices]: Remote<CallableServices[Name]> }

let signInAgain = async () => false

/** Who asks for the PIN when the host has forgotten who is signed in here. True: what was called meanwhile goes on. */
export const onForgotten = (ask: typeof signInAgain) => {
  signInAgain = ask
}

async function call(...sent: Parameters<HostSide['call']>): Promise<unknown> {
  try {
    return await sendCall(...sent)
  } catch (error) {
    if ((error as Error).message !== signedOut || !(await signInAgain())) throw error
    return call(...sent)
  }
}

type Send = (service: string, method: string, args: unknown[]) => Promise<unknown>

function remoteHost(send: Send): Host {
  const methods = (service: string) =>
    new Proxy(
      {},
      {
        get:
          (_, method: string) =>
          (...args: unknown[]) =>
            send(service, method, args),
      },
    )
  return new Proxy({} as Host, { get: (_, service: string) => methods(service) })
}

/** The services of the host, called as if they were here. */
export const host = remoteHost(call)

/** The calls that answer at once: those that wait for something can't be recorded with their answer. */
type Recorded<Service> = {
  // biome-ignore lint/suspicious/noExplicitAny: with any arguments
  [Name in keyof Service as Service[Name] extends (...args: any[]) => Promise<unknown> ? never : Name]: Service[Name]
}

/** The host for what records money or goods: sent again with the same key, a call is carried out once. */
export type Recording = { [Name in keyof CallableServices]: Remote<Recorded<CallableServices[Name]>> } & {
  /** To be named when a manager is asked for this. */
  readonly key: string
}

/** Records what belongs to this key, such as a cart: it stays the same across a reload. */
export function recordUnder(key: string): Recording {
  return recording(
    () => key,
    (service, method, args) => call(service, method, args, { key }),
  )
}

/** What was first sent under a key, if that is known. Its answer may have been lost. */
export interface Unanswered {
  key: string
  sent?: unknown[]
}

/**
 * Records one thing after the other: each answer ends its key. Whoever goes on after a reload gives what was unanswered,
 * and keeps what there is of it from then on.
 */
export function startRecording(unanswered?: Unanswered, keep?: (unanswered?: Unanswered) => void): Recording {
  let key = unanswered?.key ?? crypto.randomUUID()
  /** Nothing is like what isn't known. */
  let firstSent = unanswered && (unanswered.sent ?? [])
  function startAnew() {
    key = crypto.randomUUID()
    firstSent = undefined
  }
  async function record(...sent: Parameters<Send>): Promise<unknown> {
    const before = firstSent
    const isChanged = before !== undefined && String(encode(before)) !== String(encode(sent))
    if (!before?.length) {
      firstSent = sent
      keep?.({ key, sent })
    }
    try {
      const answer = await call(...sent, { key, isChanged })
      startAnew()
      keep?.()
      return answer
    } catch (error) {
      if ((error as Error).message !== recordedBefore) throw error
      firstSent = before
      if (!(await recordsAnother())) throw error
      startAnew()
      return record(...sent)
    }
  }
  return recording(() => key, record)
}

/** What was sent first stands: the user may have undone it since, or want both. */
const recordsAnother = () =>
  showConfirmDialog({
    title: 'Enregistrer une seconde fois ?',
    message: `${recordedBefore}\n\nCe que vous enregistrez maintenant s'y ajoutera.`,
    confirm: 'Enregistrer aussi ceci',
    danger: true,
  })

/** For a form: whatever is sent again before an answer has come is recorded once. */
export function useRecording(): Recording {
  return useState(() => startRecording())[0]
}

function recording(key: () => string, send: Send): Recording {
  const services = remoteHost(send)
  return new Proxy({} as Recording, {
    get: (_, name: keyof Recording) => (name === 'key' ? key() : services[name]),
  })
}
