import { Secret } from './Secret'

/** A table's record for a JSON text: moments in milliseconds, secrets masked. */
export function toJson(record: object): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).map(([field, value]) => [field, jsonValue(value)]))
}

function jsonValue(value: unknown) {
  if (value instanceof Date) return value.getTime()
  return value instanceof Secret ? String(value) : value
}
