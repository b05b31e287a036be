import { useEffect } from 'react'

let region: HTMLElement | undefined

/** Has a screen reader say what is only shown, once it stands still. */
export function useAnnounced(text: string | false | undefined): void {
  useEffect(() => {
    if (!text) return
    const timer = setTimeout(() => announce(text), 600)
    return () => clearTimeout(timer)
  }, [text])
}

function announce(text: string): void {
  const { ariaNotify } = document as { ariaNotify?: (text: string) => void }
  if (ariaNotify) return ariaNotify.call(document, text)
  // Older browsers read what comes into a place beside the page: what lies under a dialog isn't read.
  region ??= newRegion()
  const line = document.createElement('p')
  line.textContent = text
  region.append(line)
  setTimeout(() => line.remove(), 5000)
}

function newRegion(): HTMLElement {
  const region = document.createElement('div')
  region.ariaLive = 'polite'
  region.className = 'sr-only'
  document.body.append(region)
  return region
}
