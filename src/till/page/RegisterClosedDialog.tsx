/*
 * Tells the user that the register is closed, sums the session up and reports how the printing of
 * the Z report went. The caller starts printZReport and passes its promise on; the dialog opens at
 * once with a provisional text and replaces it when the promise resolves. From here the user can
 * open the full report or leave for the start page.
 */
import { CircleCheck, Printer, TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { startPage } from '../../auth/startPage'
import { failureText } from '../../link/failureText'
import { host } from '../../link/page/host'
import { Icon } from '../../ui/Icon'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showDialog } from '../../ui/showDialog'
import type { CashSessionReport } from '../CashSessionReport'
import { cashGap } from './cashGap'
import { showSessionReportDialog } from './SessionReportDialog'
import { SessionSummaryPanel } from './SessionSummaryPanel'

/** The session is closed by then: why it couldn't be printed is told, and stops nothing. */
export async function printZReport(registerId: number): Promise<string> {
  // The false means no duplicate: this is the first print, unlike a reprint from the session
  // report. A rejected call is folded into the same shape as a refused print, so the dialog gets a
  // sentence either way and needs no catch of its own.
  const { success, message } = await host.till
    .printCashReport(registerId, false)
    .catch(error => ({ success: false, message: failureText(error) }))
  return success ? 'Rapport Z imprimé' : `Rapport Z non imprimé : ${message}`
}

/** Stays until it is left with "Terminer". It doesn't wait for the printer, which may be off. */
export const showRegisterClosed = (report: CashSessionReport, printing?: Promise<string>) =>
  showDialog(() => <RegisterClosedDialog report={report} printing={printing} />)

interface RegisterClosedDialogProps {
  report: CashSessionReport
  /** How the Z report prints; none when nobody wants it. */
  printing?: Promise<string>
}

function RegisterClosedDialog({ report, printing }: RegisterClosedDialogProps) {
  // Without a promise the text is final from the start, as nothing will replace it.
  const [printStatus, setPrintStatus] = useState(printing ? 'Impression du rapport Z…' : 'Rapport Z non imprimé')
  useEffect(() => {
    printing?.then(setPrintStatus)
  }, [printing])
  const { id, difference } = report.register
  // Too much and too little both get the warning icon here; the panel below tells them apart.
  const isBalanced = cashGap(difference ?? 0).tone === 'ok'
  // showEnd lives outside the component so that the ref stays the same function. An inline one
  // would run again when the print status changes, and pull the content back to its end under the
  // reader.
  return (
    <OvDialog
      title="Caisse fermée"
      icon={
        <OvIconBadge
          icon={isBalanced ? CircleCheck : TriangleAlert}
          hue="indigo"
          tone={isBalanced ? 'ok' : 'warn'}
          size={64}
        />
      }
      width={460}
      actions={
        <>
          <p className="mt-3 mb-2 flex w-full items-center gap-2 text-secondary">
            <Icon icon={Printer} />
            {printStatus}
          </p>
          <OvButton label="Voir / réimprimer le Z" variant="ghost" action={() => showSessionReportDialog(id)} />
          <OvButton label="Terminer" action={() => go(startPage(useAuth.getState()))} />
        </>
      }
    >
      <div ref={showEnd} className="scroll-mb-6 text-strong">
        <SessionSummaryPanel report={report} />
      </div>
    </OvDialog>
  )
}

/** What was counted and whether it is right stand last. */
const showEnd = (content: HTMLElement | null) => content?.scrollIntoView({ block: 'end' })
