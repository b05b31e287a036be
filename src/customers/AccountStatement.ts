import { amountTolerance } from '../common/amounts'
import { formatDate, formatMoney } from '../common/format'
import type { CreditSituation } from './CreditSituation'

export interface StatementLine {
  date: Date
  label: string
  /** What it adds to the customer's debt. */
  debit: number
  /** What it takes off. */
  credit: number
  /** Of a purchase. */
  dueDate: Date | null
  /** What is owed after it; below zero the shop owes. */
  balance: number
}

/** All that has moved a customer's account, oldest first. */
export interface AccountStatement {
  situation: CreditSituation
  lines: StatementLine[]
}

/** Puts the lines in order, a purchase before what was paid of it, and reckons their balances. */
export function balanced(lines: Omit<StatementLine, 'balance'>[]): StatementLine[] {
  let balance = 0
  const isPayment = ({ debit }: { debit: number }) => Number(debit <= 0)
  return lines
    .toSorted((a, b) => a.date.getTime() - b.date.getTime() || isPayment(a) - isPayment(b))
    .map(line => {
      balance += line.debit - line.credit
      return { ...line, balance }
    })
}

export const statementBalance = ({ lines }: AccountStatement) => lines.at(-1)?.balance ?? 0

export const isInFavour = (balance: number) => balance < -amountTolerance

const mostSent = 15

export function statementWhatsAppText(statement: AccountStatement, shopName: string): string {
  const { situation, lines } = statement
  const balance = statementBalance(statement)
  return [
    `*${shopName}*`,
    `Relevé de compte de ${situation.customer.name}`,
    `au ${formatDate(new Date())}`,
    '',
    ...(lines.length > mostSent ? [`(${mostSent} dernières opérations)`] : []),
    ...lines.slice(-mostSent).map(lineText),
    '',
    isInFavour(balance)
      ? `*Avoir en votre faveur : ${formatMoney(-balance)}*`
      : `*Solde dû : ${formatMoney(Math.max(0, balance))}*`,
    ...dueText(situation),
    '',
    'Merci de votre confiance ! 🙏',
  ]
    .join('\n')
    .trim()
}

const lineText = ({ date, label, debit, credit }: StatementLine) =>
  `${formatDate(date)} · ${label} : ${debit > 0 ? `+${formatMoney(debit)}` : `-${formatMoney(credit)}`}`

function dueText({ overdueCount, overdueAmount, maxDaysLate, nextDueDate }: CreditSituation): string[] {
  if (overdueCount > 0) return [`Dont échu : ${formatMoney(overdueAmount)} (retard de ${maxDaysLate} jour(s))`]
  return nextDueDate ? [`Prochaine échéance : ${formatDate(nextDueDate)}`] : []
}
