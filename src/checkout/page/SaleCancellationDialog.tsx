/*
 * Cancels a sale in two steps: a manager's PIN first, then a reason. ManagerPin has the host check
 * the PIN and reports the manager's name. That name replaces the PIN step by the reason and brings
 * up the button that confirms. Both steps go through the same recording. Success and refusal close
 * the dialog with a message, while other failures leave it open for another try.
 */
import { useQuery } from '@tanstack/react-query'
import { Ban, CircleCheckBig, ShieldCheck, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { PinField } from '../../auth/page/PinField'
import { pinLength } from '../../auth/page/pinDigit'
import { daysBetween } from '../../common/days'
import { formatDate } from '../../common/format'
import type { Sale } from '../../data/db/tables'
import { failureText } from '../../link/failureText'
import { host, useRecording } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { isRefused } from '../../link/Refused'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvTextArea } from '../../ui/OvTextArea'
import { showAppSnack } from '../../ui/showAppSnack'
import type { CancellationConsequences } from '../host/SaleCancellation'
import { meansOf, moneyBackText } from '../moneyBack'

/**
 * The consequences are worked out before the dialog opens and only displayed here, so that the
 * user knows them before entering a PIN or a reason.
 */
interface SaleCancellationDialogProps extends CancellationConsequences {
  sale: Sale
  close: () => void
}

/** A return counts on its own day; a cancelled sale is gone from reports that may have been declared. */
const changedFigures = ({ createdAt }: Sale) =>
  `Elle baisse les chiffres et la TVA du ${formatDate(createdAt)} : s'ils sont déjà déclarés, faites plutôt un retour.`

/**
 * Said twice, as a warning beforehand and in the message afterwards, like the sentence on the
 * order below.
 */
const partsStay = 'Les pièces de la réparation ne sont pas remises en stock.'
const orderStays = 'La commande reste à encaisser, depuis la salle.'

/** Always takes a manager's PIN, also from somebody who has the right: then the reason. */
export function SaleCancellationDialog({
  sale,
  goesBackIntoStock,
  reopensOrder,
  moneyBack,
  close,
}: SaleCancellationDialogProps) {
  // ManagerPin has the PIN authorised for this recording's key, and confirmCancel cancels through
  // the same recording. The two must not come from different ones.
  const recording = useRecording()
  // When false, the warning adds that figures of a past day will change.
  const isOfToday = daysBetween(sale.createdAt, new Date()) === 0
  // Undefined until a PIN has been accepted. This one value decides which step is shown.
  const [authoriser, setAuthoriser] = useState<string>()
  const [reason, setReason] = useState('')
  // While true, the dialog has no way to close, so nobody leaves it without learning how the
  // cancellation ended.
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  async function confirmCancel() {
    // A reason of blanks only counts as empty, and nothing is sent. The trim serves this check
    // alone: the reason goes out as typed.
    if (!reason.trim()) return setError("Veuillez indiquer le motif de l'annulation")
    setBusy(true)
    setError(undefined)
    try {
      const cancelled = await recordHeard(recording, () => recording.cancellations.cancelSale(sale.id, reason))
      // This moneyBack is the answer to the cancellation and hides the property of the same name.
      // The message thus tells what was really decided, not what was expected when the dialog
      // opened.
      const { reference, lineCount, moneyBack } = cancelled
      const stock = goesBackIntoStock ? `${lineCount} article(s) remis en stock` : partsStay
      // False when no order is reopened. The filter below drops it, so it leaves no empty line in
      // the message.
      const order = reopensOrder && orderStays
      const lines = [`Vente ${reference} annulée avec succès`, stock, order, moneyBackText(moneyBack)]
      showAppSnack(lines.filter(Boolean).join('\n'), { seconds: 10, icon: CircleCheckBig })
      close()
    } catch (error) {
      // Only needed on failure: after a success the dialog closes while still busy.
      setBusy(false)
      // An unexpected failure is shown under the reason, which is kept, so the user can confirm
      // again. A refusal is an answer that trying again here wouldn't change, so it goes into a
      // message and the dialog closes.
      if (!isRefused(error)) return setError(`Erreur: ${(error as Error).message}`)
      showAppSnack(error.message, { error: true })
      close()
    }
  }

  // The money to give back is listed in both steps. Its rows are keyed by meansOf, so two parts
  // must not yield the same text.
  return (
    <OvDialog
      title="Annuler la vente"
      icon={<OvIconBadge icon={Ban} hue="slate" tone="err" size={44} />}
      width={420}
      persistent
      onClose={busy ? undefined : close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" disabled={busy} action={close} />
          {authoriser !== undefined && (
            <OvButton
              label="Confirmer l'annulation"
              icon={Ban}
              variant="danger"
              busy={busy}
              action={confirmCancel}
              data-testid="sale-cancel-confirm"
            />
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <div className="flex flex-col gap-1.5 rounded-control bg-fill px-4 py-3">
          <div className="flex gap-3 font-bold text-strong">
            <span className="flex-1">{sale.reference}</span>
            {moneyBack.length > 0 ? 'À rendre au client' : 'Rien à rendre au client'}
          </div>
          {moneyBack.map(part => (
            <div key={meansOf(part)} className="flex items-baseline gap-3">
              <span className="min-w-0 flex-1 wrap-anywhere">{meansOf(part)}</span>
              <OvMoneyText amount={part.amount} size={18} />
            </div>
          ))}
        </div>
        {authoriser === undefined ? (
          <ManagerPin recordingKey={recording.key} onAuthorised={setAuthoriser} />
        ) : (
          <>
            <OvCallout icon={ShieldCheck} tone="ok" title={`Autorisé par ${authoriser}`} />
            <OvTextArea
              label="Motif de l'annulation *"
              hint="Indiquez la raison de l'annulation..."
              value={reason}
              onChange={setReason}
              error={error}
              autoFocus
              data-testid="sale-cancel-reason"
            />
            <OvCallout
              icon={TriangleAlert}
              tone="warn"
              title={goesBackIntoStock ? 'Les produits seront remis en stock automatiquement.' : partsStay}
              text={['Cette action est irréversible.', reopensOrder && orderStays, !isOfToday && changedFigures(sale)]
                .filter(Boolean)
                .join(' ')}
            />
          </>
        )}
      </div>
    </OvDialog>
  )
}

interface ManagerPinProps {
  /** What the PIN is good for. */
  recordingKey: string
  /**
   * The parent takes this component away as soon as it has the name.
   */
  onAuthorised: (name: string) => void
}

function ManagerPin({ recordingKey, onAuthorised }: ManagerPinProps) {
  // Shows who can be asked for a PIN. The names aren't for choosing: the host finds the manager
  // from the PIN alone. With an empty list there is no PIN field at all.
  const { data: cancellers = [] } = useQuery({
    queryKey: [['users', 'rights'], 'saleCancellers'],
    queryFn: () => host.rolePermissions.listSaleCancellers(),
  })
  const [pin, setPin] = useState('')
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  // Runs on each change of the field. There is no button: the PIN is sent as soon as it has its
  // full length, and a shorter one is only stored.
  async function type(text: string) {
    setPin(text)
    // The message of a failed attempt goes away with the next digit typed.
    setError(undefined)
    if (text.length < pinLength) return
    // Makes the field read-only, so the PIN can't change or be sent twice while the host checks
    // it.
    setBusy(true)
    try {
      const authoriser = await host.permissionOverrides.authoriseCancellation(text, recordingKey)
      // Leaves busy set, as the PIN step is replaced at once. No manager in the answer means a
      // wrong PIN or a missing right, and the message names both because the answer doesn't tell
      // them apart.
      if (authoriser) return onAuthorised(authoriser.name)
      setError("PIN invalide, ou ce responsable n'a pas le droit « Annuler une vente »")
    } catch (error) {
      setError(`Erreur de vérification: ${failureText(error)}`)
    }
    // Reached after a rejected PIN and after a failed request alike, so that the next attempt
    // starts from an empty field. Setting the state directly doesn't run this function again, so
    // the error just set stays visible.
    setPin('')
    setBusy(false)
  }

  return (
    <div className="flex flex-col gap-3">
      <div className="font-semibold text-strong">Autorisation d'un responsable requise</div>
      {cancellers.length === 0 ? (
        <p>Aucun responsable avec un code PIN</p>
      ) : (
        <>
          <p>Entrez le code PIN d'un responsable pour autoriser l'annulation.</p>
          <div className="flex flex-wrap gap-2">
            {cancellers.map(({ id, name }) => (
              <span key={id} className="flex items-center gap-2 rounded-full bg-fill py-1 pr-3 pl-1 body-13">
                <OvAvatar name={name} size={24} />
                {name}
              </span>
            ))}
          </div>
          <PinField
            aria-label="Code PIN"
            hint="• • • • • •"
            value={pin}
            onChange={type}
            readOnly={busy}
            error={error}
            autoFocus
            className="[&_input]:text-center [&_input]:text-[20px] [&_input]:tracking-[8px]"
            data-testid="sale-cancel-pin"
          />
        </>
      )}
    </div>
  )
}
