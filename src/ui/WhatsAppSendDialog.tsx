/*
 * Shows a number and a message, both open to change, and hands them to `openWhatsApp` on
 * confirming. The number may be left empty, but an incomplete one withholds `submit`. What depends
 * on it is worked out from the typed text at each drawing, so help, error and the offer to save
 * follow the typing.
 */
import { Info, MessageCircle, Phone, Send } from 'lucide-react'
import { useState } from 'react'
import { FormDialog } from './FormDialog'
import { Icon } from './Icon'
import { OvCheckbox } from './OvCheckbox'
import { OvIconBadge } from './OvIconBadge'
import { OvTextArea } from './OvTextArea'
import { OvTextField } from './OvTextField'
import { showAppSnack } from './showAppSnack'
import { normaliseWhatsAppPhone, openWhatsApp } from './whatsApp'

interface Recipient {
  name: string
  phone: string | null
  /** Keeps the number typed here; called only when there is none yet. */
  savePhone: (phone: string) => Promise<void>
}

interface Props {
  title: string
  message: string
  customer?: Recipient
  /** Proposed when the customer has no number. */
  initialPhone?: string
  /**
   * Gets `true` once WhatsApp has opened and `false` when the dialog is dismissed.
   */
  close: (opened?: boolean) => void
}

/** Lets the user check number and message, then opens WhatsApp, where the message is sent. */
export function WhatsAppSendDialog({ title, message: initialMessage, customer, initialPhone = '', close }: Props) {
  // A number of spaces alone counts as none, so `initialPhone` is proposed in its place.
  const knownPhone = customer?.phone?.trim() ? customer.phone : undefined
  // The props give the first content only; a later change of them doesn't overwrite what was
  // typed.
  const [phone, setPhone] = useState(knownPhone ?? initialPhone)
  const [message, setMessage] = useState(initialMessage)
  const [savesPhone, setSavesPhone] = useState(true)
  const [isBusy, setBusy] = useState(false)

  const typed = phone.trim()
  const number = normaliseWhatsAppPhone(typed)
  const isIncomplete = typed !== '' && !number
  // Set only for a complete number and a customer who had none. Both the checkbox and the saving
  // hang on it, so editing a known number changes this message's recipient and not the customer's
  // record.
  const newRecipient = number && !knownPhone ? customer : undefined

  async function send() {
    setBusy(true)
    // Started but not awaited yet, so that WhatsApp is opened in the same turn as the submit:
    // browsers may refuse to open something once the press lies too far back. The number is saved
    // as typed, not in its normalised form.
    const saving = savesPhone ? newRecipient?.savePhone(typed) : undefined
    const opened = openWhatsApp(number, message)
    // A failed save is reported but doesn't hold up the rest: whether the dialog closes depends on
    // `opened` alone.
    await saving?.catch(error => showAppSnack(`Numéro non enregistré : ${error.message}`, { error: true }))
    if (opened) return close(true)
    // Reached only when WhatsApp didn't open: the dialog stays, with its text, for another try.
    setBusy(false)
    showAppSnack(
      "WhatsApp n'a pas pu s'ouvrir. Installez WhatsApp (ou WhatsApp Desktop sur l'ordinateur) puis réessayez.",
      { error: true },
    )
  }

  return (
    <FormDialog
      title={
        <span className="flex items-center gap-3">
          <OvIconBadge icon={MessageCircle} hue="officine" tone="ok" size={36} solid />
          {title}
        </span>
      }
      width={460}
      confirm="Ouvrir WhatsApp"
      confirmIcon={Send}
      submit={isIncomplete ? undefined : send}
      busy={isBusy}
      close={() => close(false)}
      data-testid="whatsapp-open"
    >
      <OvTextField
        label="Numéro WhatsApp du client"
        hint="07 08 09 10 11"
        icon={Phone}
        type="tel"
        value={phone}
        onChange={text => setPhone(text.replace(/[^\d +()-]/g, ''))}
        help={number ? `Envoi au +${number}` : 'Vide : vous choisirez le contact dans WhatsApp'}
        error={isIncomplete ? 'Numéro incomplet' : undefined}
        autoFocus={!knownPhone}
        data-testid="whatsapp-phone"
      />
      {newRecipient && (
        <OvCheckbox
          label={`Enregistrer ce numéro sur la fiche de ${newRecipient.name}`}
          checked={savesPhone}
          onChange={setSavesPhone}
        />
      )}
      <OvTextArea
        label="Message (modifiable)"
        value={message}
        onChange={setMessage}
        style={{ minHeight: 'calc(6lh + 28px)', maxHeight: 'calc(14lh + 28px)' }}
        data-testid="whatsapp-message"
      />
      <p className="flex items-center gap-2 body-12.5 text-muted">
        <Icon icon={Info} size={16} />
        WhatsApp s'ouvre avec ce message : appuyez sur Envoyer pour l'expédier.
      </p>
    </FormDialog>
  )
}
