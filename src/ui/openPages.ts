import type { Location } from 'react-router'
import { create } from 'zustand'

/** What the user is entering on a page. */
export interface OpenForm {
  isChanged: boolean
  isSaving: boolean
  /** It waits for its user when somebody else signs in. */
  isKept: boolean
}

export interface OpenPage {
  location: Location
  title: string
  form?: OpenForm
  /** Its work is done: this is where it leads, once it is shown again. */
  leadOn?: () => void
}

/** The page being shown, last, and those that it covers: they are found again as they were. */
export const useOpenPages = create<OpenPage[]>(() => [])

export const shownPage = () => useOpenPages.getState().at(-1)

/** How many pages lie, still as they were, below the one being shown. */
export const pagesBelow = (location: { state?: unknown }) => (location.state as { below?: number } | null)?.below ?? 0

/** Whether the page is still there, shown or covered, once this location is shown. */
export function staysFor(location: Location, page: OpenPage): boolean {
  const [place, top] = [pagesBelow(page.location), pagesBelow(location)]
  return place < top || (place === top && page.location.pathname === location.pathname)
}

export function followLocation(location: Location): void {
  if (location === shownPage()?.location) return
  const staying = useOpenPages.getState().filter(page => staysFor(location, page))
  const known = staying.find(page => pagesBelow(page.location) === pagesBelow(location))
  if (known) known.location = location
  useOpenPages.setState(known ? staying : [...staying, { location, title: '' }], true)
  if (!known?.leadOn) return
  // After the router has ended this step.
  queueMicrotask(known.leadOn)
  known.leadOn = undefined
}
