/*
 * Joins the dots, the keypad and the keyboard to one PIN state that the caller owns through
 * usePinEntry. Nothing is checked here: digits go in through pin.add, and the busy state and
 * refusal come back on the same object.
 */
import { useRef } from 'react'
import { NumericKeypad } from '../../ui/NumericKeypad'
import { OvSpinner } from '../../ui/OvSpinner'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { ErrorBox } from './ErrorBox'
import { PinDots } from './PinDots'
import { pinDigit } from './pinDigit'
import type { usePinEntry } from './usePinEntry'

interface PinEntryProps {
  pin: ReturnType<typeof usePinEntry>
  isLocked?: boolean
}

/** In a dialog: six digits, on the pad or on a keyboard, and why the last ones were refused. */
export function PinEntry({ pin, isLocked = false }: PinEntryProps) {
  const place = useRef<HTMLDivElement>(null)
  // Pad and keyboard both add through this, so the lock holds for both. Deleting stays possible.
  const add = (digit: string) => !isLocked && pin.add(digit)

  useKeysOnTop(place, event => {
    const digit = pinDigit(event)
    // False leaves the key to others. A held key is ignored too, so one long press types or
    // deletes a single digit.
    if (event.repeat || !(digit || event.key === 'Backspace')) return false
    digit ? add(digit) : pin.removeLast()
    return true
  })

  return (
    <div ref={place} className="flex flex-col items-center gap-3">
      <PinDots length={pin.length} size={14} error={Boolean(pin.error)} />
      <div className="flex h-11.5 w-full items-center justify-center">
        {pin.busy ? <OvSpinner size={18} /> : pin.error && <ErrorBox text={pin.error} />}
      </div>
      <NumericKeypad enabled={!isLocked} onDigit={add} onBackspace={pin.removeLast} />
    </div>
  )
}
