/*
 * Shows the supplier form, then opens the page of the id it answers, if any.
 */
import { openPage } from '../../ui/navigation'
import { showSupplierFormDialog } from './showSupplierFormDialog'

/** Opens the new supplier's page. */
export async function createSupplier(): Promise<void> {
  const id = await showSupplierFormDialog()
  if (id !== undefined) openPage(`/suppliers/${id}`)
}
