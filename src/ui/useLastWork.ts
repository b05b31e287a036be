import { useState } from 'react'
import { flushSync } from 'react-dom'
import { fromHere } from './navigation'

export type LastWork = ReturnType<typeof useLastWork>

/** For the work that ends a page: its form is saved, or its record deleted. A failure leaves the page as it is. */
export function useLastWork(sayFailure: (error: unknown) => void) {
  const [busy, setBusy] = useState(false)

  /** The work answers how to lead on, nothing when the user thought better of it. False when it has failed. */
  async function finish(work: () => Promise<(() => void) | undefined>): Promise<boolean> {
    flushSync(() => setBusy(true))
    const leadOn = fromHere()
    try {
      const lead = await work()
      if (lead) leadOn(lead)
      else setBusy(false)
      return true
    } catch (error) {
      sayFailure(error)
      setBusy(false)
      return false
    }
  }
  return { busy, finish }
}
