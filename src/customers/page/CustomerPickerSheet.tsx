/*
 * Asks whom a sale is for, in a sheet that resolves a promise with the choice. The typed text
 * narrows the customers already read, and a row, the Enter key, the anonymous tile or a newly
 * created customer each end in the same close function. That function carries the answer back
 * through the dialog to whoever called pickCustomer.
 */
import { Store, UserPlus, Users } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { formatMoney } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useIsTouch } from '../../settings/page/appearance'
import { lastDeed } from '../../ui/lastDeed'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvSheet } from '../../ui/OvSheet'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { onEnter } from '../../ui/onEnter'
import { showDialog } from '../../ui/showDialog'
import { creditNoteOf, isCreditForbidden } from '../CreditSituation'
import { counterCode, findCustomers, type ListedCustomer } from '../listedCustomers'
import { NewCustomerDialog } from './NewCustomerDialog'
import { useCustomers } from './useCustomers'

/**
 * A listed customer fits this type as it stands, and so does one just created, for which neither a
 * code nor a balance is needed here.
 */
export type PickedCustomer = Pick<ListedCustomer, 'id' | 'name'>

/**
 * Whom a sale is for: null is nobody who has a record here; nothing when the choice was left as it was. Whoever comes by a
 * key goes on typing.
 */
export function pickCustomer(): Promise<PickedCustomer | null | undefined> {
  // Read before the sheet opens and handed down as a fixed value, so that presses inside the sheet
  // cannot change where the focus started. With a key as the last deed the search field takes the
  // focus even on a touch screen.
  const isTyping = lastDeed() instanceof KeyboardEvent
  return showDialog<PickedCustomer | null>(close => <CustomerPickerSheet isTyping={isTyping} close={close} />)
}

interface CustomerPickerSheetProps {
  isTyping: boolean
  /**
   * Null is a real choice and no argument means that nothing was chosen, so a caller has to tell
   * null from undefined instead of testing for a falsy value.
   */
  close: (picked?: PickedCustomer | null) => void
}

function CustomerPickerSheet({ isTyping, close }: CustomerPickerSheetProps) {
  const [query, setQuery] = useState('')
  const customers = useCustomers()
  const recording = useRecording()
  // While the customers are still being read this searches an empty list, so Enter finds nothing
  // to choose.
  const found = findCustomers(customers.data ?? [], query)
  const isTouch = useIsTouch()
  /** A search finds the record that stands for nobody, too. */
  const choose = (customer: ListedCustomer) => close(customer.code === counterCode ? null : customer)

  // Creation goes through two gates, and stopping at either leaves the sheet open with its search
  // text. The same recording serves the permission request, through its key, and the dialog.
  async function quickCreate() {
    if (!(await requirePermission('customers.manage', "Création d'un client", recording.key))) return
    const created = await showDialog<PickedCustomer>(close => <NewCustomerDialog recording={recording} close={close} />)
    // A created customer closes the sheet as the choice at once, without waiting for the list to
    // contain it.
    if (created) close(created)
  }

  // Enter chooses only when a single customer is left: with three matches it does nothing, and
  // once typing has narrowed them to one it picks that one. The anonymous tile stands outside the
  // loaded part, so a sale without a customer can still be chosen while the list is being read or
  // has failed.
  return (
    <OvSheet
      title="Sélectionner un client"
      icon={<OvIconBadge icon={Users} hue="rose" size={40} />}
      trailing={
        <OvButton label="Nouveau" icon={UserPlus} size="small" action={quickCreate} data-testid="customer-new" />
      }
      onClose={close}
    >
      <div role="toolbar" aria-label="Clients" onKeyDown={moveWithArrows} className="flex h-[60vh] flex-col">
        <OvSearchField
          hint="Rechercher un client..."
          value={query}
          onChange={setQuery}
          onKeyDown={onEnter(() => found.length === 1 && choose(found[0]!))}
          autoFocus={isTyping || !isTouch}
          data-long-numbers
          data-testid="customer-search"
        />
        <div className="border-b border-card py-2">
          <PickerTile
            leading={<OvIconBadge icon={Store} hue="slate" size={40} />}
            title="Client comptoir"
            subtitle="Vente anonyme"
            action={() => close(null)}
          />
        </div>
        <div className="min-h-0 flex-1">
          <OvLoaded query={customers} failure="Impossible de charger les clients">
            {() =>
              found.length > 0 ? (
                <OvVirtualList rows={found} choice={query} keyOf={idOf} rowHeight={64} className="h-full pt-2">
                  {customer => <CustomerPickerRow customer={customer} action={() => choose(customer)} />}
                </OvVirtualList>
              ) : (
                <OvEmptyState
                  pattern="corner"
                  title="Aucun client trouvé"
                  text="Vérifiez l'orthographe ou créez le client avec « Nouveau »."
                />
              )
            }
          </OvLoaded>
        </div>
      </div>
    </OvSheet>
  )
}

/**
 * Defined outside the component, so the list gets the same function on each render.
 */
const idOf = ({ id }: ListedCustomer) => id

/**
 * The sign of the balance tells a debt: -1500 is shown as "Doit" with 1500, while 0 or more shows
 * no debt. Forbidden credit takes the place of the ceiling, and a null ceiling shows nothing.
 */
function CustomerPickerRow({ customer, action }: { customer: ListedCustomer; action: () => void }) {
  const { name, code, phone, creditBalance, creditLimit } = customer
  const creditNote = creditNoteOf(customer)
  return (
    <PickerTile
      leading={<OvAvatar name={name} size={40} />}
      title={name}
      subtitle={phone ? `${code} · ${phone}` : code}
      trailing={
        <span className="flex shrink-0 flex-col items-end gap-1">
          {creditBalance < 0 && <OvChip label={`Doit ${formatMoney(-creditBalance)}`} tone="warn" />}
          {creditNote > 0 && <OvChip label={`Avoir ${formatMoney(creditNote)}`} tone="ok" />}
          {isCreditForbidden(customer) ? (
            <span className="body-12 text-error-text">crédit interdit</span>
          ) : (
            creditLimit !== null && <span className="body-12 text-muted">plafond {formatMoney(creditLimit)}</span>
          )}
        </span>
      }
      action={action}
    />
  )
}

interface PickerTileProps {
  leading: ReactNode
  title: string
  subtitle: string
  trailing?: ReactNode
  action: () => void
}

/**
 * The whole tile is one button, so what is passed as leading or trailing must not hold a button or
 * link of its own. The explicit type keeps a press from submitting a surrounding form.
 */
function PickerTile({ leading, title, subtitle, trailing, action }: PickerTileProps) {
  return (
    <button
      type="button"
      onClick={action}
      className="flex min-h-14 w-full items-center gap-3 rounded-control px-2 py-1.5 text-left hover:bg-wash active:bg-wash touch:min-h-16"
    >
      {leading}
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-semibold wrap-anywhere text-strong">{title}</span>
        <span className="line-clamp-2 body-13 text-muted tabular-nums">{subtitle}</span>
      </span>
      {trailing}
    </button>
  )
}
