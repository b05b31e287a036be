import Database from 'better-sqlite3'

/** What ails the file, in words for whoever stands at the till. Any other error stays as it is. */
export function readableFault(error: unknown): unknown {
  if (!(error instanceof Database.SqliteError)) return error
  const sentence = sentences[error.code.split('_')[1] ?? '']
  return sentence ? new Error(sentence, { cause: error }) : error
}

/** Runs a statement whose fault somebody will read. */
export function readably<T>(statement: () => T): T {
  try {
    return statement()
  } catch (error) {
    throw readableFault(error)
  }
}

const outOfReach = 'Les données de la caisse ne peuvent pas être lues ou écrites : vérifiez le disque et les droits.'
const damaged = 'Le fichier des données, korvalo.db, est endommagé.'

/** By the second word of SQLite's error code. */
const sentences: Record<string, string> = {
  FULL: 'Le disque est plein : libérez de la place, puis réessayez.',
  BUSY: 'Un autre programme se sert des données de la caisse : fermez-le, puis réessayez.',
  CANTOPEN: outOfReach,
  READONLY: outOfReach,
  IOERR: outOfReach,
  CORRUPT: damaged,
  NOTADB: damaged,
}
