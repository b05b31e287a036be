/** What ails the machine or its files, in words for whoever stands at the till. Any other error stays as it is. */
export function readableFault(error: unknown): unknown {
  const code = String((error as { code?: unknown }).code)
  const sentence = sentences[code] ?? sentences[code.split('_')[1] ?? '']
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
const full = 'Le disque est plein : libérez de la place, puis réessayez.'

/** By the second word of SQLite's error code, or by the system's or Node's own. */
const sentences: Record<string, string> = {
  FULL: full,
  ENOSPC: full,
  BUSY: 'Un autre programme se sert des données de la caisse : fermez-le, puis réessayez.',
  CANTOPEN: outOfReach,
  READONLY: outOfReach,
  IOERR: outOfReach,
  EACCES: outOfReach,
  EPERM: outOfReach,
  EROFS: outOfReach,
  EIO: outOfReach,
  CORRUPT: damaged,
  NOTADB: damaged,
  ERR_WORKER_OUT_OF_MEMORY:
    "C'est trop à la fois pour la mémoire de la caisse : choisissez moins d'articles ou une période plus courte.",
}
