import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { amountPaidNow, type Reception } from '../Reception'

/** Nobody may have looked at the supplier's field: the delivery would be paid from the till, and owed to nobody. */
export async function confirmWithoutSupplier(reception: Reception, hasSuppliers: boolean): Promise<boolean> {
  const paid = amountPaidNow(reception)
  if (reception.supplierId !== null || paid === 0 || !hasSuppliers) return true
  return showConfirmDialog({
    title: 'Achat comptant, sans fournisseur ?',
    message: `Les ${formatMoney(paid)} sont notés comme déjà payés. Pour une livraison à payer plus tard, choisissez d'abord le fournisseur.`,
    confirm: 'Déjà payé',
    danger: true,
    'data-testid': 'purchase-without-supplier',
  })
}
