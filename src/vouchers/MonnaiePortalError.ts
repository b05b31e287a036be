import { isRecord } from '../common/isRecord'
import { Refused } from '../link/Refused'

/** The change-voucher service, or one of its rules, says no. */
export class MonnaiePortalError extends Refused {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

/** The service has a key of this till that this device doesn't know. */
export const foreignKey = 'key_exists'

/** What the service's reply says, in either of its two forms. */
export function portalError({ status, body }: { status: number; body: unknown }): MonnaiePortalError {
  const { error, message } = isRecord(body) ? body : {}
  if (isRecord(error) && typeof error.message === 'string')
    return new MonnaiePortalError(error.message, textOf(error.code))
  return new MonnaiePortalError(textOf(message) ?? `Le portail a répondu ${status}`, textOf(error))
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)
