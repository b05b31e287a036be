/*
 * Shows the listed suppliers with their contact details and balance, and narrows them by a typed
 * search. The tab runs the query and invites the user to add a supplier when there are none.
 * Otherwise SupplierList takes over: it holds the search text and filters the loaded rows in
 * memory, so typing sends nothing to the host.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import type { Supplier } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { openPage } from '../../ui/navigation'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSearchField } from '../../ui/OvSearchField'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { toneColorPair } from '../../ui/tokens'
import { groupPhoneDigits } from '../groupPhoneDigits'
import { createSupplier } from './createSupplier'

const idOf = ({ id }: Supplier) => id

export function SuppliersTab() {
  const suppliers = useQuery({ queryKey: [['suppliers'], 'listed'], queryFn: () => host.suppliers.listedSuppliers() })
  return (
    <OvLoaded query={suppliers} failure="Impossible de charger les fournisseurs">
      {suppliers =>
        suppliers.length > 0 ? (
          <SupplierList suppliers={suppliers} />
        ) : (
          <OvEmptyState
            pattern="corner"
            title="Aucun fournisseur"
            text="Ajoutez vos fournisseurs pour suivre ce que vous leur devez et vos achats chez chacun."
            action={<OvButton label="Nouveau fournisseur" icon={Plus} variant="secondary" action={createSupplier} />}
          />
        )
      }
    </OvLoaded>
  )
}

/**
 * Mounted only with at least one supplier, so an empty result here comes from the search; that is
 * why its message differs from the tab's.
 */
function SupplierList({ suppliers }: { suppliers: Supplier[] }) {
  const [search, setSearch] = useState('')
  const words = searchWords(search)
  // Name, phone and contact are folded into one text per supplier, so a search can hit any of the
  // three.
  const found = suppliers.filter(({ name, phone, contactName }) =>
    matchesSearch(searchableText([name, phone, contactName]), words),
  )
  return (
    <div className="flex h-full flex-col pt-3">
      <OvSearchField hint="Rechercher un fournisseur" value={search} onChange={setSearch} className="mb-3 max-w-90" />
      {found.length > 0 ? (
        <OvVirtualList rows={found} choice={search} keyOf={idOf} rowHeight={76} className="min-h-0 flex-1">
          {supplier => <SupplierCard supplier={supplier} />}
        </OvVirtualList>
      ) : (
        <OvEmptyState pattern="centre" title="Aucun fournisseur trouvé" text="Essayez un autre nom ou numéro." />
      )}
    </div>
  )
}

function SupplierCard({ supplier }: { supplier: Supplier }) {
  // Contact and phone may be missing. An absent phone never reaches groupPhoneDigits, and the
  // filter keeps a separator from standing alone.
  const { id, name, contactName, phone, balance } = supplier
  // A positive balance is money still to be paid to the supplier, a negative one a credit. The
  // amount loses its sign, so the chip has to tell them apart: 2000 shows "À payer", -2000 shows
  // the same figure muted with "Avoir", and 0 shows "À jour".
  const isOwed = balance > 0
  return (
    <OvListRow
      card
      className="mb-2"
      leading={<OvAvatar name={name} hue="sky" size={40} />}
      title={name}
      detail={[contactName, phone && groupPhoneDigits(phone)].filter(Boolean).join('  ·  ')}
      trailing={
        <>
          <OvMoneyText amount={Math.abs(balance)} size={16} color={isOwed ? toneColorPair('warn') : 'var(--muted)'} />
          <OvChip label={isOwed ? 'À payer' : balance < 0 ? 'Avoir' : 'À jour'} tone={isOwed ? 'warn' : 'ok'} />
        </>
      }
      action={() => openPage(`/suppliers/${id}`)}
    />
  )
}
