import { pageStorage } from './pageStorage'

/** Survives a reload, not the closing of the page: the host knows by it who is signed in here. */
export function pageId(): string {
  const known = pageStorage.getItem('page')
  if (known) return known
  const id = crypto.randomUUID()
  pageStorage.setItem('page', id)
  return id
}

/** A duplicated tab starts with a copy of the id. It gets its own, or it would act for whoever signs in on the first one. */
export function keepPageId(): void {
  const tabs = new BroadcastChannel('tabs')
  tabs.postMessage({ opened: pageId() })
  tabs.onmessage = ({ data }) => {
    if (data.opened === pageId()) tabs.postMessage({ taken: pageId() })
    if (data.taken !== pageId()) return
    pageStorage.removeItem('page')
    location.reload()
  }
}
