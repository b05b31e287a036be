import { useState } from 'react'
import { failureText } from '../failureText'

/** For the confirming button of a dialog: its work is done once, and why it failed is said beside the fields. */
export function useSubmission() {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  async function submit(work: () => Promise<void>) {
    if (busy) return
    setBusy(true)
    setError(undefined)
    await work().catch(error => setError(failureText(error)))
    setBusy(false)
  }
  return { busy, error, setError, submit }
}
