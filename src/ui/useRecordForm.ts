import { useCallback, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { showFault } from './showFault'
import { showUnread } from './showUnread'
import { changesAfter, type Faults, textFields } from './useForm'
import type { LastWork } from './useLastWork'
import { useUnsavedChanges } from './useUnsavedChanges'

interface RecordFormOptions<Form extends object> {
  /** What must be put right before saving, by field. */
  faultsOf: (form: Form, changes: Partial<Form>) => Faults<Form>
  lastWork: LastWork
  /** What had been changed before the page was loaded anew. */
  kept?: () => Partial<Form>
}

/**
 * The form of a record, on a page of its own: what it has opened with, and over it what the user has changed. The rest
 * follows the record meanwhile. Whoever leaves before it is saved is asked.
 *
 *     const { place, field, changes, save } = useRecordForm(openedForm(customer), { faultsOf, lastWork })
 *     const submit = () => save(async () => {
 *       await host.customers.update(id, changes)
 *       return () => goBack('/customers')
 *     })
 */
export function useRecordForm<Form extends object>(
  opened: Form,
  { faultsOf, lastWork, kept }: RecordFormOptions<Form>,
) {
  const [changes, setChanges] = useState<Partial<Form>>(kept ?? {})
  const [isChecked, setChecked] = useState(false)
  const place = useRef<HTMLDivElement>(null)
  const form: Form = { ...opened, ...changes }
  const faults = faultsOf(form, changes)
  const change = useCallback(
    (edit: Partial<Form>) => setChanges(changes => changesAfter(edit, changes, opened)),
    [opened],
  )
  useUnsavedChanges(Object.keys(changes).length > 0, lastWork.busy)

  /** From now on each field says what is wrong with it, the first of them with the cursor. */
  function isSound(): boolean {
    flushSync(() => setChecked(true))
    const isFaulty = Object.values(faults).some(Boolean)
    if (isFaulty) showFault(place.current)
    return !isFaulty && !showUnread(place.current)
  }

  async function save(work: Parameters<LastWork['finish']>[0]): Promise<void> {
    if (lastWork.busy || !isSound()) return
    if (!(await lastWork.finish(work))) showFault(place.current)
  }

  return { place, form, changes, change, field: textFields(form, change, isChecked ? faults : {}), save }
}
