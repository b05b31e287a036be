import type { Quote } from '../../data/db/tables'
import { OvChip } from '../../ui/OvChip'
import { isExpired, QuoteStatus } from '../Quote'

export function QuoteStatusBadge({ quote, large }: { quote: Quote; large?: boolean }) {
  const { label, tone } = isExpired(quote) ? { label: 'Expiré', tone: 'warn' as const } : QuoteStatus[quote.status]
  return <OvChip label={label} tone={tone} large={large} />
}
