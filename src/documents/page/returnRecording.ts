import { authorisePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { startRecording } from '../../link/page/host'

let recording = startRecording()

/** What a manager approves before the sale is known is good for the next return, of any sale. */
export const returnRecording = () => recording

/** A return whose answer never came has used its key: the next one, recorded under it, would be taken for that one. */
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
