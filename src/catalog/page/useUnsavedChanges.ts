/*
 * Stops a navigation while changes are unsaved, asks in a dialog, and then resumes or drops it
 * according to the answer. Unloading the page itself goes through the browser's own prompt
 * instead.
 */
import { useEffect, useRef } from 'react'
import { useBeforeUnload, useBlocker } from 'react-router'
import { goBack, pagesBelow } from '../../app/page/navigation'
import { useAuth } from '../../auth/page/useAuth'
import { showConfirmDialog } from '../../ui/showConfirmDialog'

/** Asks before a page is left with changes that would be lost. The function it answers leaves without asking. */
export function useUnsavedChanges(isChanged: boolean): (backRoute: string) => void {
  const isDone = useRef(false)
  const blocker = useBlocker(({ currentLocation, nextLocation }) => {
    // A location with more pages below it leaves the current one open, so nothing is lost and
    // nobody is asked.
    const staysOpen = pagesBelow(nextLocation) > pagesBelow(currentLocation)
    return isChanged && !isDone.current && !staysOpen && useAuth.getState().user !== null
  })

  useEffect(() => {
    if (blocker.state === 'blocked') askToLeave().then(leaves => (leaves ? blocker.proceed() : blocker.reset()))
  }, [blocker])
  useBeforeUnload(event => {
    if (isChanged) event.preventDefault()
  })

  return backRoute => {
    // Set before going back: the blocker reads it then, while `isChanged` may still be true.
    isDone.current = true
    goBack(backRoute)
  }
}

const askToLeave = () =>
  showConfirmDialog({
    title: 'Quitter sans enregistrer ?',
    message: 'Vos modifications seront perdues.',
    confirm: 'Quitter',
    danger: true,
  })
