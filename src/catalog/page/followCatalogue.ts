import { onChanged, queries } from '../../app/page/host'
import type { Topic } from '../../app/topics'

/** What is read under this topic shows products too: a change of one of them has it read again. */
export function followCatalogue(topic: Topic): void {
  onChanged(changed => {
    if (changed === 'catalogue') queries.invalidateQueries({ queryKey: [topic] })
  })
}
