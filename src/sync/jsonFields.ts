import { isRecord } from '../common/isRecord'

/** What a field of a server's answer holds. One of another kind fails the whole answer, which is then read again later. */
export type JsonObject = Record<string, unknown>

export function objectIn(value: unknown, name: string): JsonObject {
  if (!isRecord(value)) throw new TypeError(`${name} : objet attendu`)
  return value
}

export function listIn(value: unknown, name: string): unknown[] {
  if (!Array.isArray(value)) throw new TypeError(`${name} : liste attendue`)
  return value
}

export function textIn(object: JsonObject, name: string): string {
  const value = object[name]
  if (typeof value !== 'string') throw new TypeError(`${name} : texte attendu`)
  return value
}

/** Trimmed; one without anything in it is none. A number counts as its text. */
export function optionalText(value: unknown): string | undefined {
  return value === null || value === undefined ? undefined : String(value).trim() || undefined
}

export function numberIn(object: JsonObject, name: string): number {
  const value = object[name]
  if (typeof value !== 'number') throw new TypeError(`${name} : nombre attendu`)
  return value
}

export function optionalNumber(object: JsonObject, name: string): number | undefined {
  return isAbsent(object[name]) ? undefined : numberIn(object, name)
}

export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined
