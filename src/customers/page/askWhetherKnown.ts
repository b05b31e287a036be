import { formatMoney } from '../../common/format'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { customersLike, type ListedCustomer, type NewCustomer, type SearchedCustomer } from '../listedCustomers'

const mostOffered = 3

/**
 * Before a customer gets a record: a second one would know nothing of the debts, the ceiling and the allergies of the
 * first. Null is somebody new; nothing when nobody said.
 */
export async function askWhetherKnown(
  customers: SearchedCustomer[],
  created: NewCustomer,
): Promise<ListedCustomer | null | undefined> {
  const offered = customersLike(customers, created).slice(0, mostOffered)
  if (offered.length === 0) return null
  return showChoiceDialog<ListedCustomer | null>(
    'Ce client a-t-il déjà une fiche ?',
    [
      { label: 'Créer un autre client', variant: 'secondary', answer: null, 'data-testid': 'customer-create-other' },
      ...offered.map(customer => ({ label: `Choisir ${customer.name} (${customer.code})`, answer: customer })),
    ],
    offered
      .map(({ name, code, phone, creditBalance }) =>
        [name, code, phone, creditBalance < 0 && `doit ${formatMoney(-creditBalance)}`].filter(Boolean).join(' · '),
      )
      .join('\n'),
  )
}
