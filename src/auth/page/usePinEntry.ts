import { useEffect, useEffectEvent, useState } from 'react'
import { pinLength } from './pinDigit'

/** No hand types one digit more so soon after the last: those are of a scanned code. */
const scannerPause = 60

/** A PIN typed digit by digit. The last digit has it checked; `check` gives the reason of a refusal. */
export function usePinEntry(check: (pin: string) => Promise<string | undefined>) {
  const [pin, setPin] = useState('')
  const [error, setError] = useState<string>()
  const [busy, setBusy] = useState(false)

  function change(next: string): void {
    if (busy) return
    setPin(next)
    setError(undefined)
  }

  const submit = useEffectEvent(async () => {
    if (pin.length > pinLength) return setPin('')
    setBusy(true)
    const refusal = await check(pin)
    setBusy(false)
    if (!refusal) return
    setPin('')
    setError(refusal)
  })
  useEffect(() => {
    if (pin.length < pinLength) return
    const timer = setTimeout(() => submit(), scannerPause)
    return () => clearTimeout(timer)
  }, [pin])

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
