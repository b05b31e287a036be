import { Search } from 'lucide-react'
import type { ComponentProps } from 'react'
import { OvSuggestField } from '../../ui/OvSuggestField'
import { counterCode, findCustomers, type ListedCustomer } from '../listedCustomers'
import { useCustomers } from './useCustomers'

type Props = Omit<ComponentProps<typeof OvSuggestField<ListedCustomer>>, 'suggestions' | 'onPick' | 'help'> & {
  /** Of the record that the name stands for; none for a name without one. */
  customerId: number | null
  onPick: (customer: ListedCustomer) => void
  /** Said under a name that has a record, and under one that has none. */
  known: string
  free: string
}

const mostSuggested = 8

/** A customer's name: chosen from those who have a record, or just typed. Another name is another customer. */
export function CustomerNameField({ customerId, known, free, value, ...field }: Props) {
  const { data: customers = [] } = useCustomers()
  const name = value.trim()
  const found = name ? findCustomers(customers, name).filter(({ code }) => code !== counterCode) : []
  return (
    <OvSuggestField
      hint="Rechercher un client ou saisir un nom"
      icon={Search}
      {...field}
      value={value}
      help={customerId !== null ? known : name && free}
      suggestions={found.slice(0, mostSuggested).map(customer => ({
        value: customer,
        label: customer.name,
        detail: customer.phone ?? undefined,
      }))}
    />
  )
}
