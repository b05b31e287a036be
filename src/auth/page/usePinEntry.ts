import { useState } from 'react'
import { pinLength } from './pinDigit'

/** A PIN typed digit by digit. The last digit has it checked; `check` gives the reason of a refusal. */
export function usePinEntry(check: (pin: string) => Promise<string | undefined>) {
  const [pin, setPin] = useState('')
  const [error, setError] = useState<string>()
  const [busy, setBusy] = useState(false)

  function change(next: string): void {
    if (busy || next.length > pinLength) return
    setPin(next)
    setError(undefined)
    if (next.length === pinLength) submit(next)
  }

  async function submit(typed: string): Promise<void> {
    setBusy(true)
    const refusal = await check(typed)
    setBusy(false)
    if (!refusal) return
    setPin('')
    setError(refusal)
  }

  return {
    length: pin.length,
    error,
    busy,
    add: (digit: string) => change(pin + digit),
    /** Why the last one was refused stays until something is typed. */
    removeLast: () => pin && change(pin.slice(0, -1)),
    clear: () => change(''),
  }
}
