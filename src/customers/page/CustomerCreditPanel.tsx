import { useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import {
  Ban,
  CalendarClock,
  CreditCard,
  FileText,
  type LucideIcon,
  MessageCircle,
  TriangleAlert,
  Undo2,
  Wallet,
} from 'lucide-react'
import { formatDate, formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { type OvTone, toneColorPair } from '../../ui/tokens'
import { type CreditSituation, creditNoteOf, isCreditForbidden } from '../CreditSituation'
import { printStatement, sendStatementByWhatsApp } from './statementActions'

/** What a customer owes and may still owe, and the statement of their account. */
export function CustomerCreditPanel({ customerId }: { customerId: number }) {
  const situation = useQuery({
    queryKey: [['sales', 'customers'], 'creditSituation', customerId],
    queryFn: () => host.credits.situation(customerId),
  })
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={CreditCard}
        hue="indigo"
        title="Situation de crédit"
        trailing={situation.data && <OvChip {...stateOf(situation.data)} />}
      />
      <OvLoaded query={situation} failure="Impossible de lire les crédits">
        {situation => <Situation situation={situation} />}
      </OvLoaded>
      <div className="flex flex-wrap gap-2 border-t border-card pt-3.5">
        <StatementButton
          label="Relevé de compte"
          icon={FileText}
          work={() => printStatement(customerId)}
          data-testid="statement-pdf"
        />
        <StatementButton
          label="Relevé par WhatsApp"
          icon={MessageCircle}
          work={() => sendStatementByWhatsApp(customerId)}
          data-testid="statement-whatsapp"
        />
      </div>
    </OvSectionCard>
  )
}

function stateOf({ overdueCount, owed }: CreditSituation): { label: string; tone: OvTone } {
  if (overdueCount > 0) return { label: 'En retard', tone: 'err' }
  return owed > 0 ? { label: 'En cours', tone: 'warn' } : { label: 'À jour', tone: 'ok' }
}

function Situation({ situation }: { situation: CreditSituation }) {
  const { customer, owed, overdueCount, overdueAmount, maxDaysLate, nextDueDate } = situation
  const late = toneColorPair('err')
  const creditNote = creditNoteOf(customer)
  return (
    <div className="@container">
      <div className="grid gap-3 @min-[480px]:grid-cols-2 @min-[480px]:items-end">
        <div>
          <div className="body-13 text-muted">{owed > 0 ? 'Doit' : 'Aucun crédit en cours'}</div>
          <OvMoneyText
            amount={owed}
            size={26}
            color={overdueCount > 0 ? late : owed > 0 ? toneColorPair('warn') : undefined}
          />
        </div>
        <div className="flex flex-col gap-1.5">
          <IconTextLine icon={isCreditForbidden(customer) ? Ban : Wallet} text={availableText(situation)} emphasised />
          {creditNote > 0 && (
            <IconTextLine
              icon={Undo2}
              text={`Avoir ${formatMoney(creditNote)} : il règle ses prochains achats`}
              emphasised
              color={toneColorPair('ok')}
            />
          )}
          {overdueCount > 0 ? (
            <IconTextLine
              icon={TriangleAlert}
              text={`${formatMoney(overdueAmount)} échu · ${maxDaysLate} j de retard`}
              emphasised
              color={late}
            />
          ) : (
            nextDueDate && <IconTextLine icon={CalendarClock} text={`Prochaine échéance ${formatDate(nextDueDate)}`} />
          )}
        </div>
      </div>
    </div>
  )
}

function availableText({ customer, owed }: CreditSituation): string {
  if (customer.creditLimit === null) return 'Sans plafond'
  if (isCreditForbidden(customer)) return 'Crédit interdit'
  return `Disponible ${formatMoney(Math.max(0, customer.creditLimit - owed))}`
}

type IconTextLineProps = { icon: LucideIcon; text: string; emphasised?: boolean; color?: string }

function IconTextLine({ icon, text, emphasised, color }: IconTextLineProps) {
  return (
    <div
      className={clsx('flex gap-2 tabular-nums', emphasised ? 'font-semibold text-strong' : 'text-muted')}
      style={{ color }}
    >
      <Icon icon={icon} className={clsx('mt-0.5', !color && 'text-muted')} />
      <span className="min-w-0 flex-1">{text}</span>
    </div>
  )
}

type StatementButtonProps = { label: string; icon: LucideIcon; work: () => Promise<void>; 'data-testid': string }

/** A long account takes its time. */
function StatementButton({ work, ...button }: StatementButtonProps) {
  const { busy, run } = useWork()
  return <OvButton {...button} variant="secondary" busy={busy} action={() => run(work)} />
}
