import { host } from '../../link/page/host'
import { pageStorage } from '../../link/page/pageStorage'
import { showFailure } from '../../link/page/showFailure'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showToast } from '../../ui/showToast'
import { normaliseWhatsAppPhone, openWhatsApp } from '../../ui/whatsApp'
import { arrivalMessage, type MissingRequestView } from '../MissingRequestView'

interface Notice {
  requestId: number
  label: string
}

/** Those whose chat has opened. They outlast a reload: the tablet may need the memory for WhatsApp. */
const storageKey = 'openedNotices'
const openedNotices = (): Notice[] => JSON.parse(pageStorage.getItem(storageKey) ?? '[]')
const keep = (notices: Notice[]) => pageStorage.setItem(storageKey, JSON.stringify(notices))

/** Opens the chat with the customer. To be called within the press of a button, before anything is awaited. */
export function notifyMissingArrival(view: MissingRequestView, shopName: string): void {
  const { request, phone } = view
  if (openWhatsApp(normaliseWhatsAppPhone(phone ?? ''), arrivalMessage(view, shopName))) {
    keep([...openedNotices(), { requestId: request.id, label: request.label }])
    askWhetherSent()
  } else {
    const detail = `Appelez le client : ${phone ?? 'numéro inconnu'}.`
    showToast("WhatsApp ne s'ouvre pas", { detail, tone: 'warn' })
  }
}

let isAsking = false

/** The browser can't tell what has become of a chat: whoever comes back from it does. */
export async function askWhetherSent(): Promise<void> {
  if (isAsking) return
  isAsking = true
  try {
    for (const { requestId, label } of openedNotices()) {
      if (await confirmSending(label)) await host.missing.markNotified(requestId)
      keep(openedNotices().filter(notice => notice.requestId !== requestId))
    }
  } catch (error) {
    // Asked again once the link is back.
    if ((error as Error).name !== 'LinkLost') showFailure(error)
  }
  isAsking = false
}

const confirmSending = (label: string) =>
  showChoiceDialog(
    'Client prévenu ?',
    [
      { label: 'Pas encore', variant: 'ghost' },
      { label: 'Message envoyé', answer: true, 'data-testid': 'missing-notified' },
    ],
    `WhatsApp s'est ouvert avec le message pour « ${label} ». L'avez-vous envoyé ?`,
  )
