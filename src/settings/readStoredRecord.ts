import { isRecord } from '../common/isRecord'

interface Kinds {
  string: string
  number: number
  boolean: boolean
}

/** Reads the fields of a record stored as JSON. Throws when the text is no such record. */
export const readStoredRecord = (json: string) => fieldsOfRecord(JSON.parse(json))

/**
 * A field that is missing reads as null. Throws when this is no record or a field is of another kind: the record is
 * then unreadable as a whole.
 */
export function fieldsOfRecord(record: unknown) {
  if (!isRecord(record)) throw new TypeError('Not a record')
  return <Kind extends keyof Kinds>(key: string, kind: Kind): Kinds[Kind] | null => {
    const value = record[key] ?? null
    if (value !== null && typeof value !== kind) throw new TypeError(`${key} is not a ${kind}`)
    return value as Kinds[Kind] | null
  }
}
