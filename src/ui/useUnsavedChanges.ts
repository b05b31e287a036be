import { useEffect, useEffectEvent, useRef } from 'react'
import { useBeforeUnload, useBlocker } from 'react-router'
import { type OpenForm, type OpenPage, shownPage, staysFor, useOpenPages } from './openPages'
import { showConfirmDialog } from './showConfirmDialog'

/**
 * For a form: the user is asked before its page goes while it has changes that would be lost. One that is being saved
 * may go with the host's answer.
 */
export function useUnsavedChanges(isChanged: boolean, isSaving: boolean, isKept = false): void {
  const form = useRef<OpenForm>({ isChanged, isSaving, isKept }).current
  // While it is drawn, for what is said of it while another page covers it: a save may fail then.
  Object.assign(form, { isChanged, isSaving })
  useEffect(() => {
    const page = shownPage() as OpenPage
    page.form = form
    return () => {
      const isCovered = page !== shownPage()
      if (!isCovered) page.form = undefined
    }
  }, [form])
}

/** Lets the page go without a question. */
export function forgetUnsavedChanges(): void {
  for (const page of useOpenPages.getState()) page.form = undefined
}

export const wouldLose = ({ form }: OpenPage) => form?.isChanged && !form.isSaving

/**
 * The forms that aren't saved, shown or covered, by the titles of their pages: those that whoever signs out would lose,
 * or those that are kept for them.
 */
export const unsavedForms = (isKept: boolean) =>
  useOpenPages
    .getState()
    .filter(page => wouldLose(page) && page.form?.isKept === isKept)
    .map(({ title }) => `« ${title} »`)

/** Before somebody signs out: asked only when that would lose something. */
export const mayLeaveForms = async () => unsavedForms(false).length === 0 || (await askToLeave())

/** Asks for all forms, from where no other page covers it. */
export function useQuestionBeforeLeaving(): void {
  const blocker = useBlocker(({ nextLocation }) =>
    useOpenPages.getState().some(page => wouldLose(page) && !staysFor(nextLocation, page)),
  )
  const isAsked = blocker.state === 'blocked'
  // Whoever goes back again meanwhile gives a new blocker, and is not asked anew.
  const answer = useEffectEvent((leaves: boolean) => (leaves ? blocker.proceed?.() : blocker.reset?.()))
  useEffect(() => {
    if (isAsked) askToLeave().then(leaves => answer(leaves))
  }, [isAsked])
  useBeforeUnload(event => {
    if (useOpenPages.getState().some(wouldLose)) event.preventDefault()
  })
}

const askToLeave = () =>
  showConfirmDialog({
    title: 'Quitter sans enregistrer ?',
    message: 'Vos modifications seront perdues.',
    confirm: 'Quitter',
    danger: true,
  })
