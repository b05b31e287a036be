import { isRefused } from './Refused'

/** A refusal says itself what to do; anything else is named as a fault, with its cause. */
export function failureText(error: unknown): string {
  const { message } = error as Error
  return isRefused(error) ? message : `Erreur : ${message}`
}
