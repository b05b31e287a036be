import { useState } from 'react'
import { doubleClickTime } from './spareSecondPress'

/** Whether the second press of a hasty person may still come, who hasn't seen yet what it would do here. */
export function useJustShown(): () => boolean {
  const [shownAt] = useState(() => performance.now())
  return () => performance.now() - shownAt < doubleClickTime
}
