/**
 * Work that is told to end after so many milliseconds, or as soon as `ending` says so. Of signals joined by
 * `AbortSignal.any`, Node collects the time limit as garbage: it would never come.
 */
export async function withinTime<Answer>(
  milliseconds: number,
  ending: AbortSignal,
  work: (limit: AbortSignal) => Promise<Answer>,
  tooLate?: Error,
): Promise<Answer> {
  const limit = new AbortController()
  const end = () => limit.abort()
  const timer = setTimeout(() => limit.abort(tooLate), milliseconds)
  ending.addEventListener('abort', end)
  if (ending.aborted) end()
  try {
    return await work(limit.signal)
  } finally {
    clearTimeout(timer)
    ending.removeEventListener('abort', end)
  }
}
