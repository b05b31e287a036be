import { authorisePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { type Recording, startRecording } from '../../link/page/host'

let recording = startRecording()

/** What was approved for a return that never came about, or has come about unheard, isn't good for another one. */
export function startNextReturn(): void {
  recording = startRecording()
}

/**
 * For the page of a return: a manager may have approved it before the sale was known. The next one begins anew, even
 * while this page is covered.
 */
export function takeReturnRecording(): Recording {
  const taken = recording
  startNextReturn()
  return taken
}

let approved: string | undefined

/** Asks a manager unless the user may take goods back, or one has agreed to this return already. */
export async function mayRecordReturn({ key }: Recording = recording): Promise<boolean> {
  const userId = useAuth.getState().user?.id
  const deed = `${userId} ${key}`
  if (deed === approved) return true
  const action = "Retour d'articles et remboursement"
  const authoriserId = await authorisePermission('returns.create', action, key)
  // A right of the user's own may be gone before the return is recorded.
  if (authoriserId !== undefined && authoriserId !== userId) approved = deed
  return authoriserId !== undefined
}
