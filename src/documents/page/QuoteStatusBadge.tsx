/*
 * Shows a quote's state as a chip, with label and tone both taken from `quoteLook`.
 */
import type { Quote } from '../../data/db/tables'
import { OvChip } from '../../ui/OvChip'
import { quoteLook } from '../Quote'

export function QuoteStatusBadge({ quote, large }: { quote: Quote; large?: boolean }) {
  const { label, tone } = quoteLook(quote)
  return <OvChip label={label} tone={tone} large={large} />
}
