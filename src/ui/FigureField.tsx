import clsx from 'clsx'
import type { ComponentProps } from 'react'
import { formatAmountInput, largestAmount, readAmountField } from '../common/fieldFormat'
import { largeFigures } from './largeFigures'
import { OvTextField } from './OvTextField'

type Props = Omit<ComponentProps<typeof OvTextField>, 'inputMode' | 'unit'> & { centred?: boolean }

/** Whole francs that somebody has counted: large figures, grouped as they are typed. `readAmountField` reads them. */
export function FigureField({ onChange, centred, className, ...props }: Props) {
  function edit(typed: string) {
    const text = formatAmountInput(typed)
    if (readAmountField(text) <= largestAmount) onChange(text)
  }
  return (
    <OvTextField
      unit="FCFA"
      inputMode="numeric"
      {...props}
      onChange={edit}
      className={clsx(largeFigures, centred && '[&_input]:text-center [&_input]:figure-36!', className)}
    />
  )
}
