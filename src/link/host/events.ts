import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PageSide } from '../protocol'
import type { Topic } from '../topics'

const listeners = new Set<PageSide['changed']>()

/**
 * Tells every page that these rows have changed; without ids, that anything of the topic may have. The database tells
 * of its own rows at each commit: this is for what lies elsewhere.
 */
export function changed(topic: Topic, ids?: number[]): void {
  announce([[topic, ids]])
}

const announce: PageSide['changed'] = changes => {
  for (const tell of listeners) tell(changes)
}

/** Lets the pages hear of every commit. */
export function announceCommits(db: AppDatabase): void {
  db.onCommit(changes => announce([...changes]))
}

export function onChanged(listener: PageSide['changed']): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
