/*
 * Lists the customers with their contact and their debt, under a line that counts them. The query
 * result passes through the shared search with an empty text, and what comes out decides between
 * the list and an invitation to add a first customer. One permission, read at the top and handed
 * down to the rows, governs the ways into the create and edit pages.
 */
import clsx from 'clsx'
import { Pencil, UserPlus } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatCount, formatMoney, plural } from '../../common/format'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { openPage } from '../../ui/navigation'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { toneColorPair } from '../../ui/tokens'
import { findCustomers, type ListedCustomer } from '../listedCustomers'
import { useCustomers } from './useCustomers'

/** Everybody who has a record here, with what each one owes. */
export function CustomersScreen() {
  // Decides only which buttons are shown: the one in the header, the one in the empty state and
  // the pencil on each row. The list itself is drawn either way.
  const canManage = usePermissionSet().allows('customers.manage')
  const customers = useCustomers()
  const create = () => openPage('/customers/create')
  return (
    <OvPageScaffold
      title="Clients"
      backRoute="/dashboard"
      actions={canManage && <HeaderActionButton icon={UserPlus} label="Nouveau client" primary action={create} />}
    >
      <OvLoaded query={customers} failure="Impossible de charger les clients">
        {all => {
          // Emptiness is judged on the search result and not on what was read, so the message
          // appears exactly when the list would have no row.
          const listed = findCustomers(all, '')
          if (listed.length > 0) return <CustomerList customers={listed} canManage={canManage} />
          return (
            <OvEmptyState
              pattern="corner"
              title="Aucun client"
              text="Enregistrez vos clients pour suivre leurs achats et leurs crédits."
              action={
                canManage && <OvButton label="Ajouter un client" icon={UserPlus} variant="secondary" action={create} />
              }
            />
          )
        }}
      </OvLoaded>
    </OvPageScaffold>
  )
}

const idOf = ({ id }: ListedCustomer) => id

/**
 * The rows together look like one card: each draws its sides and bottom, the first adds the top,
 * and a lone row gets both pairs of rounded corners. First and last are found by comparing
 * objects, so the rows must be the very elements of the array.
 */
function CustomerList({ customers, canManage }: { customers: ListedCustomer[]; canManage: boolean }) {
  // Counts debtors, not money: balances of -500, 0 and 200 give 3 customers, 1 of them owing. With
  // nobody owing, that half of the line is left out.
  const owing = customers.filter(owes).length
  return (
    <OvVirtualList
      rows={customers}
      keyOf={idOf}
      rowHeight={69}
      className="h-full p-3"
      head={
        <p className="mx-auto max-w-225 px-1 pb-3 body-13 text-muted">
          {formatCount(customers.length)} client{plural(customers.length)}
          {owing > 0 && ` · ${formatCount(owing)} avec un solde dû`}
        </p>
      }
    >
      {customer => (
        <div
          className={clsx(
            'mx-auto flex min-h-17 max-w-225 items-center gap-3 border-x border-b border-card bg-surface px-4 py-2.5',
            customer === customers[0] && 'rounded-t-card border-t',
            customer === customers.at(-1) && 'rounded-b-card',
          )}
        >
          <CustomerRow customer={customer} canManage={canManage} />
        </div>
      )}
    </OvVirtualList>
  )
}

/**
 * Shared by the count and the rows, so both agree on who owes; a balance of 0 is no debt.
 */
const owes = ({ creditBalance }: ListedCustomer) => creditBalance < 0

function CustomerRow({ customer, canManage }: { customer: ListedCustomer; canManage: boolean }) {
  // The second line falls back from phone to email to code, and an empty text is passed over just
  // like null. The balance is negative when a debt is shown, so it is negated: -2500 reads as
  // 2500.
  const { id, name, code, phone, email, creditBalance } = customer
  return (
    <>
      <OvAvatar name={name} size={40} />
      <div className="min-w-0 flex-1">
        <div className="truncate font-semibold text-strong">{name}</div>
        <div className="truncate body-13 text-muted tabular-nums">{phone || email || code}</div>
      </div>
      {owes(customer) && (
        <div className="flex flex-col items-end gap-1" role="img" aria-label={`Doit ${formatMoney(-creditBalance)}`}>
          <OvMoneyText amount={-creditBalance} size={15} color={toneColorPair('warn')} />
          <OvChip label="Doit" tone="warn" />
        </div>
      )}
      {canManage && (
        <OvIconButton icon={Pencil} label={`Modifier ${name}`} action={() => openPage(`/customers/${id}/edit`)} />
      )}
    </>
  )
}
