import { useCallback, useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { useLocation } from 'react-router'
import { pageStorage } from '../../link/page/pageStorage'
import { textFields } from '../../ui/useForm'
import { changesAfter, formFaults, type ProductForm } from './productForm'
import { usePriceTypes } from './useCatalogue'

/** What the sections of the form work with. */
export interface FormHandle {
  form: ProductForm
  /** What the user has changed of it. */
  changes: Partial<ProductForm>
  change: (edit: Partial<ProductForm>) => void
  field: ReturnType<typeof textFields<ProductForm>>
}

/** What the form has opened with, and over it what the user has changed: the rest follows the product meanwhile. */
export function useProductForm(opened: ProductForm) {
  const kept = useKeptChanges()
  const [changes, setChanges] = useState(kept.read)
  const [isChecked, setChecked] = useState(false)
  const priceTypes = usePriceTypes()
  const form = { ...opened, ...changes }
  const faults = isChecked ? formFaults(form, changes, priceTypes) : {}

  const change = useCallback(
    (edit: Partial<ProductForm>) => setChanges(changes => changesAfter(edit, changes, opened)),
    [opened],
  )

  return {
    form,
    changes,
    change,
    field: textFields(form, change, faults),
    isChanged: Object.keys(changes).length > 0,
    /** From now on each field says what is wrong with it; true when there is nothing. */
    check(): boolean {
      flushSync(() => setChecked(true))
      return Object.keys(formFaults(form, changes, priceTypes)).length === 0
    },
    /** For the time that another application, such as the camera, is in front. */
    keepChanges: () => kept.write(changes),
    forgetKept: kept.forget,
  }
}

/** A tablet short of memory loads the page anew when the user comes back to it. */
function useKeptChanges() {
  const key = `form ${useLocation().pathname}`
  useEffect(() => pageStorage.removeItem(key), [key])
  return {
    read: (): Partial<ProductForm> => JSON.parse(pageStorage.getItem(key) ?? '{}'),
    write: (changes: Partial<ProductForm>) => pageStorage.setItem(key, JSON.stringify(changes)),
    forget: () => pageStorage.removeItem(key),
  }
}
