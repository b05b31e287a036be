/*
 * Waits for a payment in two ways at once: a query asks the host again and again, and the cashier
 * may type the code that the customer shows. Whichever succeeds first closes the dialog with true.
 * Leaving is a third way out, and it too can end in true, because the host has the last word on
 * whether the payment came through. Running out of tries stops only the typing; the query goes on
 * until the cashier leaves.
 */
import { useQuery } from '@tanstack/react-query'
import { Check, Wifi } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useSubmission } from '../../link/page/useSubmission'
import { Form } from '../../ui/Form'
import { FormError } from '../../ui/FormError'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvTextField } from '../../ui/OvTextField'
import { codeLength, type MonnaiePaymentRequest } from '../MonnaiePaymentRequest'
import { wrongCodeText } from '../wrongCodeText'
import { MonnaieQrCode } from './MonnaieQrCode'

interface MonnaiePaymentDialogProps {
  request: MonnaiePaymentRequest
  close: (isPaid: boolean) => void
}

/** Shows the customer what to scan, until the service or the customer's code says that it is paid. */
export function MonnaiePaymentDialog({ request, close }: MonnaiePaymentDialogProps) {
  const { code, amount, link } = request
  const [typed, setTyped] = useState('')
  // Starts from the count in the request, not from a fixed number, and then follows the host's
  // answers. At 0 the field is disabled and the button has no action.
  const [triesLeft, setTriesLeft] = useState(request.triesLeft)
  const [isLeaving, setLeaving] = useState(false)
  const { busy, error, setError, submit } = useSubmission()
  // Asking pauses while the cashier is leaving, and resumes if leaving fails.
  const isPaid = useIsPaid(code, !isLeaving)
  useEffect(() => {
    if (isPaid) close(true)
  }, [isPaid, close])

  /** What isn't a whole code yet isn't a wrong one. */
  function submitCode() {
    // Needed because Enter, the button and the timer all lead here, whatever has been typed so
    // far.
    if (typed.length < codeLength) return
    submit(async () => {
      const answer = await host.monnaie.submitCode(code, typed)
      if (answer.isPaid) return close(true)
      setTriesLeft(answer.triesLeft)
      setError(wrongCodeText(answer.triesLeft))
      setTyped('')
    })
  }

  // The sixth digit is enough, unless it is one of an article that was scanned.
  const submitTyped = useEffectEvent(submitCode)
  // Each change of the text cancels the timer of the one before, so a code is sent only after 200
  // ms without a change. Emptying the field after a wrong code starts no timer. The effect event
  // reads the latest state without being a dependency, so other renders don't restart the wait.
  useEffect(() => {
    const timer = typed && setTimeout(submitTyped, 200)
    return () => clearTimeout(timer)
  }, [typed])

  /** The service may be confirming the payment at this very moment. */
  async function leave() {
    // The cancel button and the closing of the dialog both come here; a second call while the
    // first is under way does nothing.
    if (isLeaving) return
    setLeaving(true)
    try {
      // The host's answer is passed on as it is: a payment that was confirmed just before closes
      // the dialog as paid, not as given up.
      close(await host.monnaie.stopAwaiting(code))
    } catch (error) {
      showFailure(error)
      // The dialog stays open and the query starts again, since it isn't known whether the
      // customer has paid.
      setLeaving(false)
    }
  }

  return (
    <OvDialog
      title={<span className="block text-center overline-label text-(--hue-amber-ink)!">PAIEMENT OLVEX MONNAIE</span>}
      width={510}
      persistent
      onClose={leave}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" busy={isLeaving} action={leave} />
          <OvButton label="Valider le code" icon={Check} busy={busy} action={triesLeft > 0 ? submitCode : undefined} />
        </>
      }
      data-testid="monnaie-payment"
    >
      <div className="flex flex-col items-center gap-3">
        <OvMoneyText amount={amount} size={36} />
        <MonnaieQrCode data={link} size={240} />
        <div className="text-strong">
          <p>1. Le client ouvre Olvex Monnaie et scanne ce code.</p>
          <p>2. Il confirme avec son code secret.</p>
          <p>3. Il vous montre un code à 6 chiffres : tapez-le ci-dessous.</p>
        </div>
        <Form submit={submitCode}>
          <OvTextField
            aria-label="Code à 6 chiffres"
            value={typed}
            onChange={text => setTyped(text.replace(/\D/g, ''))}
            hint="••••••"
            inputMode="numeric"
            maxLength={codeLength}
            disabled={triesLeft === 0}
            autoFocus
            className="[&_input]:h-14 [&_input]:text-center [&_input]:font-mono [&_input]:text-[30px]! [&_input]:tracking-[12px]"
            data-testid="monnaie-confirmation"
          />
        </Form>
        <FormError text={error} />
        <p className="flex items-center gap-2 body-12.5 text-muted">
          <Icon icon={Wifi} size={16} />
          Avec internet, le paiement est reconnu tout seul. Sans internet, le code suffit.
        </p>
      </div>
    </OvDialog>
  )
}

/** The host asks the service, for a while at a time. */
function useIsPaid(code: string, isAwaited: boolean): boolean {
  // Goes on while the window is in the background. With gcTime 0 the answer is dropped as soon as
  // the dialog is gone, so it can't be found again by a later one for the same code.
  const { data } = useQuery({
    queryKey: [[], 'voucherPayment', code],
    queryFn: () => host.monnaie.awaitPayment(code),
    enabled: isAwaited,
    refetchInterval: 1000,
    refetchIntervalInBackground: true,
    gcTime: 0,
  })
  // No answer yet counts as not paid.
  return data === true
}
