import type { MissingRequest } from '../data/db/tables'

/** An article that the shop lacked when a customer asked for it, with what following it up takes. */
export interface MissingRequestView {
  request: MissingRequest
  /** What could be sold now of the article, without what is there for earlier requests; 0 outside the catalogue. */
  sellable: number
  /** Who waits for it. */
  contactName: string | null
  phone: string | null
  /** Of the supplier order that covers it. */
  orderReference: string | null
}

/** Nobody says so: the article's stock does. */
export function hasArrived({ request, sellable }: MissingRequestView): boolean {
  return request.status !== 'closed' && request.productId !== null && sellable >= request.quantity
}

export function isWaiting(view: MissingRequestView): boolean {
  return view.request.status === 'open' && !hasArrived(view)
}

export function isOrderedWaiting(view: MissingRequestView): boolean {
  return view.request.status === 'ordered' && !hasArrived(view)
}

export function awaitsNotice(view: MissingRequestView): boolean {
  return hasArrived(view) && view.request.notifiedAt === null
}

/** Whom the request is known by, or what was asked for when nobody left a name. */
export function displayName({ request, contactName }: MissingRequestView): string {
  return contactName ?? request.label
}

export function arrivalMessage({ request, contactName }: MissingRequestView, shopName: string): string {
  const greeting = contactName ? `Bonjour ${contactName}` : 'Bonjour'
  return `${greeting}, votre commande « ${request.label} » est arrivée à ${shopName}.`
}
