import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { useBeforeUnload, useBlocker } from 'react-router'
import { pagesBelow } from './navigation'
import { showConfirmDialog } from './showConfirmDialog'

/** Asks before the page is left while it has changes that would be lost; not whoever has been signed out. */
export function useUnsavedChanges(hasChanges: RefObject<boolean>): void {
  // A page that has been covered and shown again leaves a blocker behind, whose question nobody would see.
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  const blocker = useBlocker(({ currentLocation, nextLocation }) => {
    const staysOpen = pagesBelow(nextLocation) > pagesBelow(currentLocation)
    return isShown.current && hasChanges.current && !staysOpen && nextLocation.pathname !== '/login'
  })
  const isAsked = blocker.state === 'blocked'
  // Whoever goes back again meanwhile gives a new blocker, and is not asked anew.
  const answer = useEffectEvent((leaves: boolean) => (leaves ? blocker.proceed?.() : blocker.reset?.()))
  useEffect(() => {
    if (isAsked) askToLeave().then(leaves => answer(leaves))
  }, [isAsked])
  useBeforeUnload(event => {
    if (hasChanges.current) event.preventDefault()
  })
}

const askToLeave = () =>
  showConfirmDialog({
    title: 'Quitter sans enregistrer ?',
    message: 'Vos modifications seront perdues.',
    confirm: 'Quitter',
    danger: true,
  })
