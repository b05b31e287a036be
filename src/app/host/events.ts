import type { PageSide } from '../link'
import type { Topic } from '../topics'

const listeners = new Set<PageSide['changed']>()
const waiting = new Map<Topic, Set<number> | undefined>()

/**
 * Tells every page that rows of this topic have changed; without ids, that any of them may have.
 * What one call changes is told once, after it.
 */
export function changed(topic: Topic, ids?: number[]): void {
  if (waiting.size === 0) setImmediate(tellPages)
  if (!ids) waiting.set(topic, undefined)
  else if (!waiting.has(topic)) waiting.set(topic, new Set(ids))
  else for (const id of ids) waiting.get(topic)?.add(id)
}

function tellPages(): void {
  const changes = [...waiting]
  waiting.clear()
  for (const [topic, ids] of changes) for (const tell of listeners) tell(topic, ids && [...ids])
}

export function onChanged(listener: PageSide['changed']): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
