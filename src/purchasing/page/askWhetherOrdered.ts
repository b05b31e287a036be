import { formatQuantity } from '../../common/format'
import type { SupplierOrder, SupplierOrderItem } from '../../data/db/tables'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { remainingOf } from '../SupplierOrderWithItems'

/** Goods of a draft have come: it was given by telephone, perhaps. One that wasn't has still to be sent. */
export const askWhetherOrdered = ({ reference }: SupplierOrder, contents: string) =>
  showChoiceDialog(
    `Le brouillon ${reference} était-il déjà commandé ?`,
    [
      { label: 'Non, pas encore', variant: 'ghost', answer: false },
      { label: 'Oui, en entier', answer: true },
    ],
    `${contents}\n\nSi oui, tout ce qu'il contient encore est attendu. Si non, il reste à envoyer : retirez-en ce qui vient d'arriver.`,
  )

export const named = (items: SupplierOrderItem[]) =>
  items.map(item => `${formatQuantity(remainingOf(item))} × ${item.productName}`).join(', ')
