import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { pageStorage } from '../../link/page/pageStorage'
import type { textFields } from '../../ui/useForm'
import type { LastWork } from '../../ui/useLastWork'
import { useRecordForm } from '../../ui/useRecordForm'
import { formFaults, type ProductForm } from './productForm'
import { usePriceTypes } from './useCatalogue'

/** What the sections of the form work with. */
export interface FormHandle {
  form: ProductForm
  /** What the user has changed of it. */
  changes: Partial<ProductForm>
  change: (edit: Partial<ProductForm>) => void
  field: ReturnType<typeof textFields<ProductForm>>
}

export function useProductForm(opened: ProductForm, lastWork: LastWork) {
  const kept = useKeptChanges()
  const priceTypes = usePriceTypes()
  const record = useRecordForm(opened, {
    faultsOf: (form, changes) => formFaults(form, changes, priceTypes),
    lastWork,
    kept: kept.read,
  })
  return {
    ...record,
    /** For the time that another application, such as the camera, is in front. */
    keepChanges: () => kept.write(record.changes),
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
