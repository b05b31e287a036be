/*
 * Keeps a chosen supplier selectable and lets the user add one on the spot. The hook gathers the
 * choices from two queries; the field draws the select with a button beside it. Neither calls the
 * other, so whoever renders the field passes its options in as props.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import type { ComponentProps } from 'react'
import type { Supplier } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSelect } from '../../ui/OvSelect'
import { showSupplierFormDialog } from './showSupplierFormDialog'

/** Those to choose from. One that is archived stays among them while it is chosen; an unknown one is none. */
export function useSuppliersToChoose(chosenId: number | null): Supplier[] {
  const { data: active = [] } = useQuery({
    queryKey: [['suppliers'], 'active'],
    queryFn: () => host.suppliers.activeSuppliers(),
  })
  // True as well while the active list is still loading and counts as empty. With 1 and 2 active
  // and 7 chosen, 7 is looked up alone and appended; once the active list holds it, the extra
  // entry goes, so it never appears twice.
  const isElsewhere = chosenId !== null && !active.some(({ id }) => id === chosenId)
  const { data: archived } = useQuery({
    queryKey: [['suppliers'], chosenId],
    queryFn: () => host.suppliers.findSupplier(chosenId as number),
    enabled: isElsewhere,
  })
  return isElsewhere && archived ? [...active, archived] : active
}

/** A supplier, or a new one. */
export function SupplierField({ onChange, className, ...field }: ComponentProps<typeof OvSelect<number | null>>) {
  async function addSupplier() {
    const id = await showSupplierFormDialog()
    // Without an id from the dialog, the current choice stays.
    if (id !== undefined) onChange(id)
  }
  return (
    <div className="flex min-w-0 flex-1 items-center gap-2">
      <OvSelect {...field} onChange={onChange} className="flex-1" />
      <OvIconButton icon={Plus} label="Nouveau fournisseur" bordered action={addSupplier} />
    </div>
  )
}
