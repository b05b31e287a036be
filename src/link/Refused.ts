/** A rule of the shop says no. The message is the sentence that the user reads, as it is. */
export class Refused extends Error {
  override name = 'Refused'
}

/** Also tells those that have crossed the link, which keep their name only. */
export function isRefused(error: unknown): error is Error {
  return error instanceof Error && error.name === 'Refused'
}
