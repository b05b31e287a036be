import { authorisePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { startRecording } from '../../link/page/host'

let recording = startRecording()

/** A manager may approve it before the sale is known, so it begins before its page opens. */
export const returnRecording = () => recording

/** What was approved for a return that never came about, or has come about unheard, isn't good for another one. */
export function startNextReturn(): void {
  recording = startRecording()
}

let approved: string | undefined

/** Asks a manager unless the user may take goods back, or one has agreed to this return already. */
export async function mayRecordReturn(): Promise<boolean> {
  const userId = useAuth.getState().user?.id
  const deed = `${userId} ${recording.key}`
  if (deed === approved) return true
  const action = "Retour d'articles et remboursement"
  const authoriserId = await authorisePermission('returns.create', action, recording.key)
  // A right of the user's own may be gone before the return is recorded.
  if (authoriserId !== undefined && authoriserId !== userId) approved = deed
  return authoriserId !== undefined
}
