/*
 * Shows the report of one session in a dialog and prints it on request. The session is looked up
 * by id through useSessionReport, and its status decides between the X and the Z wording, the icon
 * and whether a print counts as a duplicate. Until the data are there, the title is neutral and
 * the print button is absent.
 */
import { FileCheck, FileText, Printer } from 'lucide-react'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import type { CashSessionReport } from '../CashSessionReport'
import { SessionSummaryPanel } from './SessionSummaryPanel'
import { useSessionReport } from './useSessionReport'

/** The X report of an open session, the Z report of a closed one. */
export const showSessionReportDialog = (registerId: number) =>
  showDialog(close => <SessionReportDialog registerId={registerId} close={close} />)

function SessionReportDialog({ registerId, close }: { registerId: number; close: () => void }) {
  const query = useSessionReport(registerId)
  const register = query.data?.register
  // Also false while the report is loading. That is harmless for printing, because PrintButton
  // waits for register and so gets the real status.
  const isClosed = register?.status === 'closed'
  return (
    <OvDialog
      title={titleOf(register)}
      icon={<OvIconBadge icon={isClosed ? FileCheck : FileText} hue="indigo" size={48} />}
      width={500}
      onClose={close}
      actions={
        <>
          <OvButton label="Fermer" variant="ghost" action={close} />
          {register && <PrintButton registerId={registerId} isDuplicate={isClosed} />}
        </>
      }
    >
      <OvLoaded query={query} failure="Impossible de charger le rapport">
        {report => <SessionReport report={report} />}
      </OvLoaded>
    </OvDialog>
  )
}

function titleOf(register: CashSessionReport['register'] | undefined): string {
  // Before loading ends it is unknown whether this is an X or a Z report, so the title names
  // neither.
  if (!register) return 'Rapport de caisse'
  return register.status === 'closed' ? `Rapport Z · session n° ${register.id}` : 'Rapport X · caisse ouverte'
}

function SessionReport({ report }: { report: CashSessionReport }) {
  const { openedAt, closedAt, notes } = report.register
  // An open session has no closing time, and its falsy entry is filtered out before joining.
  const occasion = [
    report.userName,
    `ouverte le ${formatDateTime(openedAt)}`,
    closedAt && `fermée le ${formatDateTime(closedAt)}`,
  ]
  return (
    <div className="flex flex-col gap-3 text-strong">
      <p className="text-center body-13 whitespace-pre-wrap text-muted">{occasion.filter(Boolean).join('  ·  ')}</p>
      <SessionSummaryPanel report={report} detailed />
      {notes && <p className="rounded-[14px] bg-fill p-3 whitespace-pre-line select-text">Notes : {notes}</p>}
    </div>
  )
}

/**
 * A closed session prints as a duplicate, an open one doesn't. It is a component of its own, so
 * its busy state doesn't render the whole report again.
 */
function PrintButton({ registerId, isDuplicate }: { registerId: number; isDuplicate: boolean }) {
  const { busy, run } = useWork()
  async function print() {
    // A print that was refused comes back as a result, not as an exception, and its message goes
    // to the snack as an error. An exception passes on to run, which also drives busy.
    const { success, message } = await host.till.printCashReport(registerId, isDuplicate)
    showAppSnack(message, { error: !success })
  }
  return <OvButton label="Imprimer" icon={Printer} busy={busy} action={() => run(print)} />
}
