import { useRef, useState } from 'react'
import { showFailure } from './showFailure'

/** For a button whose work takes a while: a second press does nothing more, and a failure is said at the foot of the page. */
export function useWork() {
  const [busy, setBusy] = useState(false)
  const isRunning = useRef(false)

  async function run(work: () => Promise<unknown>) {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    await work().catch(showFailure)
    isRunning.current = false
    setBusy(false)
  }
  return { busy, run }
}
