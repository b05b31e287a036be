/*
 * Stands between the link and the services. A call passes its rule, then the sign-in, then the
 * right, and only then reaches the method. The one that waits runs without a transaction, and its
 * key, if any, is ignored; the others run in one, through answerOnce when they carry a key.
 */
import { dropApprovals } from '../../auth/host/approvals'
import { demandRight } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { readableFault } from '../../data/db/readableFault'
import type { AnswerCall } from '../../link/host/openLink'
import { runForPage } from '../../link/host/pages'
import { answerOnce } from '../../link/host/recordedCalls'
import type { SentRecording } from '../../link/protocol'
import { Refused } from '../../link/Refused'
import { signedOut } from '../../link/signedOut'
import type { CallRule } from './CallRule'
import { callRules } from './callRules'
import type { Services } from './services'

/** Carries out what the pages call: by whom it may be called, in one transaction, once for each key. */
export function answerCalls(db: AppDatabase, services: Services): AnswerCall {
  return async (page, service, method, args, recording) => {
    const { caller, waits } = ruleOf(service, method)
    if (!page.userId && caller !== 'anybody') throw new Refused(signedOut)
    const name = `${service}.${method}`
    const carryOut = () => {
      // demandRight is given no page, so this has to run inside runForPage.
      if (caller !== 'anybody' && caller !== 'signedIn') demandRight(caller)
      const target = (services as Record<string, object>)[service] as Record<string, (...args: unknown[]) => unknown>
      return target[method]!(...args)
    }
    const record = (recording: SentRecording) => () => {
      const answer = answerOnce(db, recording, name, carryOut)
      // Reached only when the work has succeeded: after a refusal, the approvals are still there
      // for another try with the same key.
      dropApprovals(db, recording.key)
      return answer
    }
    try {
      // Without `await`, a rejection would slip past the catch below.
      if (waits) return await runForPage(page, carryOut)
      if (recording) checkKey(recording.key, page.userId)
      const work = recording ? record(recording) : carryOut
      return runForPage(page, () => db.transaction<unknown>(work), recording?.key)
    } catch (error) {
      if (!(error instanceof Refused)) console.error(`⚠️ [CALL] ${name}`, error)
      throw readableFault(error)
    }
  }
}

/** The names come from a page: only what the table itself holds is found. */
function ruleOf(service: string, method: string) {
  const rules: Record<string, Record<string, CallRule>> = callRules
  const rule =
    Object.hasOwn(rules, service) && Object.hasOwn(rules[service]!, method) ? rules[service]![method] : undefined
  if (!rule) throw new Error(`No such call: ${service}.${method}`)
  // `{ waits: 'signedIn' }` becomes the caller 'signedIn' with waits true.
  return typeof rule === 'object' ? { caller: rule.waits, waits: true } : { caller: rule, waits: false }
}

/**
 * A key needs a user, even where anybody may call. 64 characters pass, 65 don't.
 */
function checkKey(key: unknown, userId: number | undefined): void {
  if (userId === undefined || typeof key !== 'string' || !/^[\w-]{1,64}$/.test(key)) throw new Error('Not a key')
}
