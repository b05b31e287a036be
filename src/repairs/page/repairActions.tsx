/*
 * Carries out what can be done to an opened repair: printing, messaging the customer, changing
 * status, commenting, handing back and undoing that. Each action asks the user first where needed,
 * then records through the host link, and shows failures itself, so buttons can call most of them
 * directly. Handing back is the longest path: it settles an unbilled estimate, reloads the job,
 * lets HandBackDialog do its part, and ends with the amounts due and the choice of a slip.
 */
import { FileText, ReceiptText } from 'lucide-react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { useAuth } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { showWhatsAppSendDialog } from '../../customers/page/showWhatsAppSendDialog'
import { host, startRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { printTextTicket } from '../../printing/page/printTextTicket'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import type { HandBackResult } from '../handBackFigures'
import { customerNameOf, customerPhoneOf, deviceLabel, type RepairJob, statusOf, unbilledEstimate } from '../RepairJob'
import { RepairStatus } from '../RepairStatus'
import type { RepairPrint } from '../repairSlips'
import { HandBackDialog } from './HandBackDialog'
import { askText } from './RepairTextDialog'

export const printRepairDocument = (id: number, print: RepairPrint) => printTextTicket(host.repairs.print(id, print))

/** The message is about the repair as it stands now. */
export async function sendRepairWhatsApp(job: RepairJob, about: 'deposit' | 'collection'): Promise<void> {
  const name = customerNameOf(job)
  try {
    // The message text is awaited before the dialog opens, so if the host can't supply it the user
    // sees the failure and no empty dialog.
    await showWhatsAppSendDialog({
      title: about === 'deposit' ? `Confirmer le dépôt à ${name}` : `Prévenir ${name}`,
      message: await host.repairs.message(job.repair.id, about),
      customer: job.customer ?? undefined,
      initialPhone: customerPhoneOf(job),
    })
  } catch (error) {
    showFailure(error)
  }
}

export async function changeRepairStatus(job: RepairJob, status: RepairStatus): Promise<void> {
  const { label } = RepairStatus[status]
  const comment = await askText({ title: `Passer à « ${label} »` })
  // Compared with undefined because an empty string is a valid answer here: the comment is
  // optional, and confirming without one still changes the status.
  if (comment === undefined) return
  try {
    await startRecording().repairs.changeStatus(job.repair.id, status, comment)
  } catch (error) {
    // Leaving at this point matters: otherwise the new step would be announced, and the customer
    // perhaps told, though nothing was recorded.
    return showFailure(error)
  }
  showAppSnack(`Étape : ${label}`)
  // Only these two statuses give the customer a reason to come, so the others end with the short
  // notice.
  if (status === 'ready' || status === 'unrepairable') await offerToTell(job, status)
}

async function offerToTell(job: RepairJob, status: 'ready' | 'unrepairable'): Promise<void> {
  const news = status === 'ready' ? 'est prêt' : 'ne peut pas être réparé'
  // "Plus tard" carries no answer, so it counts as a no, just like closing the dialog.
  const tells = await showChoiceDialog(
    'Prévenir le client ?',
    [
      { label: 'Plus tard', variant: 'ghost' },
      { label: 'WhatsApp', answer: true },
    ],
    `Envoyer un message WhatsApp à ${customerNameOf(job)} pour lui dire que son appareil ${news} ?`,
  )
  // Both outcomes use the "collection" message, since a device that can't be repaired has to be
  // fetched too.
  if (tells) await sendRepairWhatsApp(job, 'collection')
}

export async function commentRepair({ repair: { id } }: RepairJob): Promise<void> {
  const text = await askText({ title: 'Ajouter un commentaire', label: 'Commentaire', required: true })
  // The text is required, so a falsy value can only mean that the user went back.
  if (text) await startRecording().repairs.addComment(id, text).catch(showFailure)
}

export async function handBackRepair({ repair: { id } }: RepairJob): Promise<void> {
  try {
    // Must come before the load below: billing adds to the repair, and the hand-back dialog has to
    // work from the job as it stands afterwards.
    if (!(await billEstimate(id))) return
    const [job, { repairWarrantyDays }] = await Promise.all([host.repairs.load(id), host.shop.loadShopInfo()])
    const result = await showDialog<HandBackResult>(close => (
      <HandBackDialog job={job!} usualWarranty={repairWarrantyDays} close={close} />
    ))
    // No result means that the dialog was closed without handing back, so there is nothing to sum
    // up or print.
    if (result) await showHandedBack(id, result)
  } catch (error) {
    showFailure(error)
  }
}

/** Takes the same right as the sale that other repairs have. */
export async function cancelHandBack(job: RepairJob): Promise<void> {
  const { id, reference, depositAmount } = job.repair
  // One recording serves the whole action: the permission is requested with its key, and the
  // cancellation is then sent through the same recording. Starting a second one for the call would
  // separate the two.
  const recording = startRecording()
  const device = `${deviceLabel(job)} (${customerNameOf(job)})`
  const advance = depositAmount > 0 ? ` L’acompte de ${formatMoney(depositAmount)} revient dans votre caisse.` : ''
  const isSure = await showConfirmDialog({
    title: 'Annuler ce retrait ?',
    message: `${device} revient à l’atelier.${advance}`,
    confirm: 'Annuler le retrait',
    danger: true,
  })
  try {
    // The confirmation is tested first, so someone who backs out is never asked for the
    // permission.
    if (!isSure || !(await requirePermission('sales.cancel', `Annuler le retrait ${reference}`, recording.key))) return
    // Null is passed when no session is open.
    await recording.repairs.cancelHandBack(id, useAuth.getState().openSession?.id ?? null)
    showAppSnack('Retrait annulé')
  } catch (error) {
    showFailure(error)
  }
}

/** Work that nobody has noted would be given away, and its advance paid back. False when the user hesitates. */
async function billEstimate(id: number): Promise<boolean> {
  // Loaded afresh because the caller knows only the id, and the offer should rest on the current
  // status and lines.
  const job = await host.repairs.load(id)
  // Only a repair in status "ready" can have an estimate to offer; for any other the value is 0
  // and the hand-back goes on without a question. A non-zero estimate also proves that the job was
  // found, which the later job! relies on.
  const estimate = job && statusOf(job) === 'ready' ? unbilledEstimate(job) : 0
  if (estimate === 0) return true
  const { depositAmount } = job!.repair
  const loss = depositAmount > 0 ? ` Sans facturer, l'acompte de ${formatMoney(depositAmount)} est à rendre.` : ''
  const isBilled = await showChoiceDialog(
    'Facturer le prix estimé ?',
    [
      { label: 'Ne rien facturer', variant: 'ghost', answer: false },
      { label: `Facturer ${formatMoney(estimate)}`, answer: true, 'data-testid': 'repair-bill-estimate' },
    ],
    `Aucun prix n'est noté pour les pièces et la main-d'œuvre de cette réparation.${loss}`,
  )
  // The answer has three values: true bills the estimate and goes on, false goes on without
  // billing, and undefined, from closing the dialog, stops the hand-back. If billing fails, the
  // error passes to handBackRepair, which shows it and goes no further.
  if (isBilled) await startRecording().repairs.billEstimate(id, estimate)
  return isBilled !== undefined
}

/**
 * Change and refunded advance are shown only when above zero, and the sale is mentioned only when
 * saleId isn't null. With change 5 and no refund, the user reads one amount to give back.
 */
async function showHandedBack(id: number, { change, advanceRefunded, saleId }: HandBackResult): Promise<void> {
  const print = await showDialog<RepairPrint>(close => (
    <OvDialog
      title="Appareil rendu"
      width={420}
      onClose={() => close()}
      actions={
        <>
          <OvButton label="Fermer" variant="ghost" action={() => close()} />
          <OvButton label="A4" icon={FileText} variant="secondary" action={() => close('exitA4')} />
          <OvButton
            label="Bon de sortie"
            icon={ReceiptText}
            action={() => close('exitTicket')}
            data-testid="repair-print-exit"
          />
        </>
      }
    >
      <div className="flex flex-col gap-2">
        {change > 0 && <p className="display-20">Monnaie à rendre : {formatMoney(change)}</p>}
        {advanceRefunded > 0 && (
          <p className="display-20">Acompte à rendre au client : {formatMoney(advanceRefunded)}</p>
        )}
        {saleId !== null && <p>La vente est enregistrée dans la caisse.</p>}
        <p>Imprimez le bon de sortie et faites-le signer.</p>
      </div>
    </OvDialog>
  ))
  // Both print buttons close the dialog with the name of their document; closing it in another way
  // gives nothing and prints nothing.
  if (print) await printRepairDocument(id, print)
}
