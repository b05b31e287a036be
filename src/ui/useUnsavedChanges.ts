import { type RefObject, useEffect } from 'react'
import { useBeforeUnload, useBlocker } from 'react-router'
import { pagesBelow } from './navigation'
import { showConfirmDialog } from './showConfirmDialog'

/** Asks before the page is left while it has changes that would be lost; not whoever has been signed out. */
export function useUnsavedChanges(hasChanges: RefObject<boolean>): void {
  const blocker = useBlocker(({ currentLocation, nextLocation }) => {
    const staysOpen = pagesBelow(nextLocation) > pagesBelow(currentLocation)
    return hasChanges.current && !staysOpen && nextLocation.pathname !== '/login'
  })
  useEffect(() => {
    if (blocker.state === 'blocked') askToLeave().then(leaves => (leaves ? blocker.proceed() : blocker.reset()))
  }, [blocker])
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
