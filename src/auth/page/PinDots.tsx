/*
 * Draws one dot per expected digit and fills as many as have been typed. It receives only the
 * count, so neither the label nor the test ids can give a digit away.
 */
import clsx from 'clsx'
import { plural } from '../../common/format'
import { pinLength } from './pinDigit'

/** How many digits have been typed, never which. */
export function PinDots({ length, size, error }: { length: number; size: number; error: boolean }) {
  // Noun and participle agree in French, so one suffix serves both.
  const s = plural(length)
  return (
    <div role="img" aria-label={`${length} chiffre${s} saisi${s} sur ${pinLength}`} className="flex gap-3.5">
      {Array.from({ length: pinLength }, (_, position) => {
        // With length 2, positions 0 and 1 are filled and the rest outlined. An error colours only
        // the outlined ones.
        const isFilled = position < length
        return (
          <span
            key={position}
            data-testid={`${isFilled ? 'pin-dot-filled' : 'pin-dot'}-${position}`}
            className={clsx(
              'rounded-full',
              isFilled ? 'bg-brand forced-color-adjust-none' : ['border-2', error ? 'border-error' : 'border-outline'],
            )}
            style={{ width: size, height: size }}
          />
        )
      })}
    </div>
  )
}
