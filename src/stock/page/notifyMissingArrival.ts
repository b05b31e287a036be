import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showToast } from '../../ui/showToast'
import { normaliseWhatsAppPhone, openWhatsApp } from '../../ui/whatsApp'
import { arrivalMessage, type MissingRequestView } from '../MissingRequestView'

/** Of the requests whose chat has opened and that the host hasn't marked yet. */
const storageKey = 'announcedArrivals'
const announced = (): number[] => JSON.parse(sessionStorage.getItem(storageKey) ?? '[]')
const keep = (ids: number[]) => sessionStorage.setItem(storageKey, JSON.stringify(ids))

/** Opens the chat with the customer. To be called within the press of a button, before anything is awaited. */
export function notifyMissingArrival(view: MissingRequestView, shopName: string): void {
  const { request, phone } = view
  if (openWhatsApp(normaliseWhatsAppPhone(phone ?? ''), arrivalMessage(view, shopName))) {
    keep([...announced(), request.id])
    markAnnounced()
  } else {
    const detail = `Appelez le client : ${phone ?? 'numéro inconnu'}.`
    showToast("WhatsApp ne s'ouvre pas", { detail, tone: 'warn' })
  }
}

/**
 * While WhatsApp is in front, the tablet may cut the link or reload this page: what the host hasn't confirmed is sent
 * again when the page is back.
 */
export async function markAnnounced(): Promise<void> {
  try {
    for (const id of announced()) {
      await host.missing.markNotified(id)
      keep(announced().filter(other => other !== id))
    }
  } catch (error) {
    if ((error as Error).name !== 'LinkLost') showFailure(error)
  }
}
