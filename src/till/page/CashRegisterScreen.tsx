/*
 * Shows the signed-in user's open session with its figures, drawer buttons and summary, or an
 * invitation to open one. The auth store decides which of the two views appears. A single session
 * report feeds both the figures and the summary, so they cannot disagree. The sessions left open
 * by others and the previous closings have their place in both views. Moving cash and opening the
 * drawer first ask for a permission, under a key that then goes along with the action itself.
 */
import {
  ArrowDownLeft,
  ArrowUpRight,
  Banknote,
  FileText,
  Inbox,
  Lock,
  RefreshCw,
  ShoppingBag,
  Wallet,
} from 'lucide-react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { formatAtMoment, formatCount } from '../../common/format'
import { host, startRecording } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { useWork } from '../../link/page/useWork'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { showDialog } from '../../ui/showDialog'
import type { CashSessionReport } from '../CashSessionReport'
import { AbandonedSessions } from './AbandonedSessions'
import { CashMovementDialog } from './CashMovementDialog'
import { PreviousClosingsList } from './PreviousClosingsList'
import { RegisterFigureTile } from './RegisterFigureTile'
import { showSessionReportDialog } from './SessionReportDialog'
import { SessionSummaryPanel } from './SessionSummaryPanel'
import { useSessionReport } from './useSessionReport'

/** The signed-in user's drawer. */
export function CashRegisterScreen() {
  const registerId = useAuth(({ openSession }) => openSession?.id)
  // The key makes React mount the view afresh when the session changes, so no local state of one
  // drawer carries over to the next.
  return registerId === undefined ? <NoOpenRegister /> : <OpenRegister key={registerId} registerId={registerId} />
}

/**
 * The sessions of others are offered here too, so somebody who may settle them can do it without
 * opening a drawer of their own.
 */
function NoOpenRegister() {
  return (
    <OvPageScaffold title="Caisse">
      <div className="mx-auto flex max-w-266 flex-col gap-4 p-3">
        <div className="grid min-h-72">
          <OvEmptyState
            pattern="corner"
            title="Aucune caisse ouverte"
            text="Ouvrez la caisse avec le fond de caisse pour commencer à vendre."
            action={<OvButton label="Ouvrir la caisse" icon={Wallet} action={() => go('/cash-register/open')} />}
          />
        </div>
        <AbandonedSessions />
        <PreviousClosingsList />
      </div>
    </OvPageScaffold>
  )
}

/**
 * The header actions stand outside OvLoaded: reading again, the X report and closing stay within
 * reach while the report is loading or could not be read. The drawer buttons are inside it and
 * appear with the report.
 */
function OpenRegister({ registerId }: { registerId: number }) {
  const report = useSessionReport(registerId)
  return (
    <OvPageScaffold
      title="Caisse"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('session')} />
          <HeaderActionButton icon={FileText} label="Rapport X" action={() => showSessionReportDialog(registerId)} />
          <HeaderActionButton icon={Lock} label="Fermer la caisse" danger action={() => go('/cash-register/close')} />
        </>
      }
    >
      <OvLoaded query={report} failure="Impossible de charger la caisse">
        {report => (
          <div className="@container mx-auto flex max-w-266 flex-col gap-4 p-3">
            <Figures report={report} />
            <DrawerButtons registerId={registerId} />
            <SessionSummaryPanel report={report} detailed />
            <AbandonedSessions />
            <PreviousClosingsList />
          </div>
        )}
      </OvLoaded>
    </OvPageScaffold>
  )
}

function Figures({ report: { register, expectedCash, salesCount, salesTotal } }: { report: CashSessionReport }) {
  return (
    <div className="grid gap-3 @min-[640px]:grid-cols-3">
      <RegisterFigureTile
        icon={Banknote}
        label="Espèces attendues"
        amount={expectedCash}
        caption="dans le tiroir"
        emphasised
      />
      <RegisterFigureTile
        icon={ShoppingBag}
        label={`${formatCount(salesCount)} vente(s)`}
        amount={salesTotal}
        caption="chiffre d'affaires"
      />
      <RegisterFigureTile
        icon={Wallet}
        label={`Ouverte ${formatAtMoment(register.openedAt)}`}
        amount={register.openingAmount}
        caption="fond de caisse"
      />
    </div>
  )
}

function DrawerButtons({ registerId }: { registerId: number }) {
  // The busy state belongs to the button that opens the drawer. The two cash movements go on in a
  // dialog, which keeps a busy state of its own.
  const { busy, run } = useWork()
  return (
    <div className="flex flex-wrap gap-2.5">
      <OvButton
        label="Entrée d'argent"
        icon={ArrowDownLeft}
        variant="secondary"
        action={() => moveCash(registerId, true)}
        data-testid="cash-in"
      />
      <OvButton
        label="Sortie d'argent"
        icon={ArrowUpRight}
        variant="secondary"
        action={() => moveCash(registerId, false)}
        data-testid="cash-out"
      />
      <OvButton
        label="Ouvrir le tiroir"
        icon={Inbox}
        variant="secondary"
        busy={busy}
        action={() => run(openCashDrawer)}
        data-testid="cash-drawer"
      />
    </div>
  )
}

/**
 * One function for both directions: isIn chooses the text of the permission request and is handed
 * on to the dialog, which sets its categories by it.
 */
async function moveCash(registerId: number, isIn: boolean): Promise<void> {
  // Started before the permission is asked, since an approval is given under this recording's key.
  // The dialog must record with the same one, or the movement would reach the host under a key
  // that nobody approved.
  const recording = startRecording()
  const action = isIn ? "Entrée d'argent en caisse" : "Sortie d'argent de la caisse"
  // Without the permission it ends here and the dialog is not shown.
  if (!(await requirePermission('cash.movements', action, recording.key))) return
  await showDialog(close => (
    <CashMovementDialog registerId={registerId} isIn={isIn} recording={recording} close={close} />
  ))
}

/**
 * Needs no recording, just a key: the same one goes to the permission request and to the host,
 * which ties an approval to this opening. Each press creates a new key, so the approval of one
 * opening does not carry over to the next.
 */
async function openCashDrawer(): Promise<void> {
  const key = crypto.randomUUID()
  if (!(await requirePermission('cash.movements', 'Ouvrir le tiroir-caisse', key))) return
  const { success, message } = await host.till.openCashDrawer(key)
  // A drawer that does not open is reported by success false and shown as an error with the host's
  // message. A call that rejects is not caught here but passes on to the run function of the
  // button.
  showAppSnack(message, { error: !success })
}
