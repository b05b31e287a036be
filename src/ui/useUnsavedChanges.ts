import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { type Location, useBeforeUnload, useBlocker, useLocation } from 'react-router'
import { pagesBelow, presentPage } from './navigation'
import { showConfirmDialog } from './showConfirmDialog'

/** The forms of the page being shown and of those it covers, by how many pages lie below theirs. */
const forms = new Map<number, { pathname: string; hasChanges: RefObject<boolean> }>()

/** For a form: the user is asked before its page goes while it has changes that would be lost. */
export function useUnsavedChanges(isChanged: boolean): void {
  const hasChanges = useRef(isChanged)
  // As soon as it is drawn: the page of a form that is being saved may go with the host's answer.
  useLayoutEffect(() => {
    hasChanges.current = isChanged
  }, [isChanged])
  useEffect(() => {
    const page = presentPage()
    const place = pagesBelow(page)
    forms.set(place, { pathname: page.pathname, hasChanges })
    return () => {
      const isCovered = pagesBelow(presentPage()) > place
      if (!isCovered) forms.delete(place)
    }
  }, [])
}

/** Lets the page go without a question. */
export const forgetUnsavedChanges = () => forms.clear()

/** Asks for all forms, from where no other page covers it. Whoever has been signed out is not asked. */
export function useQuestionBeforeLeaving(): void {
  const location = useLocation()
  const blocker = useBlocker(
    ({ nextLocation }) =>
      nextLocation.pathname !== '/login' && formsLeftFor(nextLocation).some(([, form]) => form.hasChanges.current),
  )
  const isAsked = blocker.state === 'blocked'
  // Whoever goes back again meanwhile gives a new blocker, and is not asked anew.
  const answer = useEffectEvent((leaves: boolean) => (leaves ? blocker.proceed?.() : blocker.reset?.()))
  useEffect(() => {
    if (isAsked) askToLeave().then(leaves => answer(leaves))
  }, [isAsked])
  useEffect(() => {
    for (const [place] of formsLeftFor(location)) forms.delete(place)
  }, [location])
  useBeforeUnload(event => {
    if ([...forms.values()].some(({ hasChanges }) => hasChanges.current)) event.preventDefault()
  })
}

/** Those whose pages don't stay, neither shown nor covered, when this one is shown. */
function formsLeftFor(page: Location) {
  const top = pagesBelow(page)
  return [...forms].filter(([place, { pathname }]) => place > top || (place === top && pathname !== page.pathname))
}

const askToLeave = () =>
  showConfirmDialog({
    title: 'Quitter sans enregistrer ?',
    message: 'Vos modifications seront perdues.',
    confirm: 'Quitter',
    danger: true,
  })
