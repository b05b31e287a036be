/*
 * Turns the insurance summary into four figures and draws each as a tile. The tiles are built even
 * before the summary is read, with their amounts left undefined, so the layout stands from the
 * start; an error replaces them all with its message.
 */
import type { UseQueryResult } from '@tanstack/react-query'
import { Banknote, FileClock, type LucideIcon, ReceiptText, TriangleAlert } from 'lucide-react'
import { formatCount, plural } from '../../common/format'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { OvTone } from '../../ui/tokens'
import type { InsuranceSummary } from '../InsurerBill'

interface Figure {
  label: string
  icon: LucideIcon
  /**
   * Undefined means not read yet, which is different from an amount of 0.
   */
  amount?: number
  tone: OvTone
  caption: string
}

export function InsuranceSummaryPanel({ summary }: { summary: UseQueryResult<InsuranceSummary> }) {
  if (summary.error) return <p className="px-1 text-error-text">Erreur : {summary.error.message}</p>
  return (
    <div className="@container shrink-0">
      <div className="grid gap-3 @min-[400px]:grid-cols-2 @min-[860px]:grid-cols-4">
        {figures(summary.data).map(figure => (
          <FigureTile key={figure.label} {...figure} />
        ))}
      </div>
    </div>
  )
}

/**
 * The counts default to 0 so that captions and tones can be worked out before the data arrives,
 * while the plain amounts stay undefined. With 3 pending the first caption counts 3, and with 0 it
 * says that nothing is waiting.
 */
function figures(summary?: InsuranceSummary): Figure[] {
  const { toBill, pendingCount = 0, expected, overdue = 0, receivedThisMonth } = summary ?? {}
  const waiting = `${formatCount(pendingCount)} prise${plural(pendingCount)} en charge`
  // The overdue amount has a default of 0, so it is tied to the summary: without that, the tile
  // would claim that nothing is late before anything was read. Once read, 0 is shown in a neutral
  // tone and anything above it as an error.
  return [
    {
      label: 'À facturer',
      icon: ReceiptText,
      amount: toBill,
      tone: 'warn',
      caption: pendingCount > 0 ? waiting : 'rien en attente',
    },
    {
      label: 'Attendu des assureurs',
      icon: FileClock,
      amount: expected,
      tone: 'info',
      caption: 'bordereaux non réglés',
    },
    {
      label: 'En retard',
      icon: TriangleAlert,
      amount: summary && overdue,
      tone: overdue > 0 ? 'err' : 'neutral',
      caption: 'échéance dépassée',
    },
    { label: 'Reçu ce mois', icon: Banknote, amount: receivedThisMonth, tone: 'ok', caption: 'règlements enregistrés' },
  ]
}

/**
 * The amount sits in a box of fixed height, so the tile does not grow when the figure arrives.
 */
function FigureTile({ label, icon, amount, tone, caption }: Figure) {
  return (
    <OvSectionCard spacing={14} className="flex items-center gap-3">
      <OvIconBadge icon={icon} hue="teal" tone={tone} size={40} />
      <div className="min-w-0 flex-1">
        <div className="truncate body-12.5 font-semibold text-secondary">{label}</div>
        <div className="h-6">
          <OvMoneyText amount={amount} size={18} />
        </div>
        <div className="truncate body-12 text-muted">{caption}</div>
      </div>
    </OvSectionCard>
  )
}
