import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { create } from 'zustand'
import { shallow } from 'zustand/shallow'
import { host, startRecording, type Unanswered } from '../../link/page/host'
import { pageId } from '../../link/page/pageId'
import { isStorageBlocked, lastingStorage } from '../../link/page/pageStorage'
import { decode, encode } from '../../link/protocol'
import { type OpenPage, shownPage, useOpenPages } from '../../ui/openPages'
import { showAppSnack } from '../../ui/showAppSnack'
import { useUnsavedChanges, wouldLose } from '../../ui/useUnsavedChanges'
import { useAuth } from './useAuth'

/** What a user has entered in a long form, and not saved yet. Its recording's key is known from the start. */
interface Draft extends Unanswered {
  id: string
  userId?: number
  /** Where its form opens again. */
  address: string
  title: string
  entered: object
  /** That of its form. After a reload there is none, and after a change of user it has gone. */
  page?: OpenPage
}

const draftsOf = 'drafts '
/** A duplicated tab has another page id, so it starts without any. */
const place = () => draftsOf + pageId()

function draftsAt(key: string): Draft[] {
  const stored = lastingStorage.getItem(key)
  return stored ? (decode(Uint8Array.from(stored, byte => byte.charCodeAt(0))) as Draft[]) : []
}

const useDrafts = create<Draft[]>(() => draftsAt(place()))
useDrafts.subscribe(drafts => storeAt(place(), drafts))

function storeAt(key: string, drafts: Draft[]): void {
  if (drafts.length === 0) return lastingStorage.removeItem(key)
  const stored = encode(drafts.map(({ page, ...draft }) => draft))
  lastingStorage.setItem(key, Array.from(stored, byte => String.fromCharCode(byte)).join(''))
}

/**
 * A window holds the place of its drafts while it is open. What one has left behind, as in a power cut, passes to the
 * next in which its user signs in: the first that is opened may be a colleague's.
 */
export function takeOverDrafts(): void {
  if (isStorageBlocked) return
  navigator.locks.request(place(), () => {
    const [loading] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    useAuth.subscribe(({ user }, before) => {
      // All windows may be loading anew at once: none of them has gone.
      const isReloaded = !before.isKnown && loading?.type === 'reload'
      if (!user || user.id === before.user?.id || isReloaded) return
      for (const key of Object.keys(localStorage)) if (isOfOther(key)) takeOver(key, user.id)
    })
    return new Promise(() => undefined)
  })
}

const isOfOther = (key: string) => key.startsWith(draftsOf) && key !== place()

const takeOver = (left: string, userId: number) =>
  navigator.locks.request(left, { ifAvailable: true }, lock => {
    const isTheirs = (draft: Draft) => draft.userId === userId
    const drafts = lock ? draftsAt(left) : []
    if (!drafts.some(isTheirs)) return
    useDrafts.setState(own => [...drafts.filter(isTheirs), ...own], true)
    storeAt(
      left,
      drafts.filter(draft => !isTheirs(draft)),
    )
  })

function keep(draft: Draft): void {
  const { id } = draft
  useDrafts.setState(drafts => {
    const before = drafts.find(draft => draft.id === id)
    return [...drafts.filter(draft => draft !== before), { ...before, ...draft }]
  }, true)
}

const forget = (id: string) => useDrafts.setState(drafts => drafts.filter(draft => draft.id !== id), true)

/** Whoever leaves a form for good has agreed that its changes go. Whoever signs out finds them again. */
useOpenPages.subscribe((pages, before) => {
  const givenUp = before.filter(page => !pages.includes(page) && wouldLose(page))
  for (const { id, page } of useDrafts.getState()) if (page && givenUp.includes(page)) forget(id)
})

const isWaitingFor =
  (userId?: number) =>
  ({ userId: ownerId, page }: Draft) =>
    ownerId === userId && !(page && useOpenPages.getState().includes(page))

/** The last draft of this user whose form isn't open. */
export function useWaitingDraft(): Draft | undefined {
  const userId = useAuth(({ user }) => user?.id)
  const { pathname, search } = useOpenPages().at(-1)!.location
  const isWaiting = isWaitingFor(userId)
  const draft = useDrafts(drafts => drafts.findLast(draft => isWaiting(draft) && draft.address !== pathname + search))
  // The browser is slow to keep and to forget: a power cut brings back what had been recorded since.
  const isInDoubt = draft !== undefined && !draft.sent
  const { data: isRecorded } = useQuery({
    queryKey: [[], 'recordedDraft', draft?.key],
    queryFn: async () => (await host.recordedAnswers.find(draft!.key)) !== undefined,
    enabled: isInDoubt,
  })
  useEffect(() => {
    if (isInDoubt && isRecorded) forget(draft.id)
  }, [draft, isInDoubt, isRecorded])
  return isInDoubt && isRecorded !== false ? undefined : draft
}

/**
 * For a form that takes long to fill in: what was entered at this address outlasts its window, and waits for its user
 * while somebody else is signed in. What was sent and not answered is still recorded once.
 *
 *     const draft = useDraft<{ lines: Line[] }>('/quotes/new')
 *     const [lines, setLines] = useState(draft.entered?.lines ?? [])
 *     useDraftChanges(draft, lines.length > 0 && { lines }, busy)
 *     const save = () => draft.recording.quotes.save(undefined, { lines })
 */
export function useDraft<Entered extends object>(address: string) {
  const [opened] = useState(() => openDraft<Entered>(address))
  return { ...opened, address }
}

export type OpenDraft<Entered extends object> = ReturnType<typeof useDraft<Entered>>

function openDraft<Entered extends object>(address: string) {
  const page = shownPage() as OpenPage
  const userId = useAuth.getState().user?.id
  const isWaiting = isWaitingFor(userId)
  const found = useDrafts
    .getState()
    .findLast(draft => draft.page === page || (isWaiting(draft) && draft.address === address))
  const id = found?.id ?? crypto.randomUUID()
  function follow(unanswered?: Unanswered) {
    const draft = useDrafts.getState().find(draft => draft.id === id)
    if (!unanswered) forget(id)
    else if (draft) keep({ ...draft, ...unanswered })
  }
  const recording = startRecording(found, follow)
  return { id, userId, page, entered: found?.entered as Entered | undefined, recording }
}

/** In place of `useUnsavedChanges`: what has been entered, or false while nothing would be lost. */
export function useDraftChanges<Entered extends object>(
  { id, userId, page, address, entered, recording }: OpenDraft<Entered>,
  changes: Entered | false,
  isSaving: boolean,
): void {
  useUnsavedChanges(changes !== false, isSaving, true)
  const kept = useRef<Entered | false>(undefined)
  useEffect(() => {
    // What was saved isn't kept once more when its page is shown again.
    if (kept.current !== undefined && shallow(kept.current, changes)) return
    if (kept.current === undefined && changes && entered)
      showAppSnack('Saisie reprise, pas encore enregistrée', { tone: 'info' })
    kept.current = changes
    if (changes) keep({ id, userId, address, title: page.title, entered: changes, key: recording.key, page })
    else forget(id)
  })
}
