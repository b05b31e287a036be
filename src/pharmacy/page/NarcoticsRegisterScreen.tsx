/*
 * Lets one narcotic be chosen and shows its register for a year or for the whole past. The list of
 * products is read first; the product and year selected then make up the key of a second query,
 * whose ledger feeds the card, the table and the header buttons. Printing, counting and
 * destruction start from the product of the loaded ledger, not from the chip list. The two
 * selections are the only state the screen holds itself.
 */
import { useQuery } from '@tanstack/react-query'
import { ClipboardCheck, Flame, Printer } from 'lucide-react'
import { useState } from 'react'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { GrowingList } from '../../ui/GrowingList'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showDialog } from '../../ui/showDialog'
import type { NarcoticProduct } from '../NarcoticLedger'
import { NarcoticCountDialog } from './NarcoticCountDialog'
import { NarcoticDestructionDialog } from './NarcoticDestructionDialog'
import { NarcoticLedgerTable } from './NarcoticLedgerTable'
import { NarcoticProductCard } from './NarcoticProductCard'
import { useRegisterPrinting } from './useRegisterPrinting'

/** Every movement of each narcotic, and whether they follow on each other up to the stock. */
export function NarcoticsRegisterScreen() {
  // Must answer before the ledger can be asked for, since the product to show is taken from it.
  const products = useQuery({
    queryKey: [['catalogue', 'categories'], 'narcotics'],
    queryFn: () => host.narcotics.products(),
  })
  // Undefined until a chip is pressed. It is kept as an id, so the product's stock and name come
  // from the latest list read.
  const [selectedProductId, selectProduct] = useState<number>()
  // Starts on the current year; undefined asks for the whole past.
  const [selectedYear, selectYear] = useState<number | undefined>(new Date().getFullYear())
  // Falls back on the first product, both before a choice is made and when the chosen one is no
  // longer in the list.
  const product = products.data?.find(({ product }) => product.id === selectedProductId) ?? products.data?.[0]
  // The 0 only fills the key while there is no product: the query below is then disabled, so the
  // host isn't asked for it.
  const productId = product?.product.id ?? 0
  // Product and year are both in the key, so each pair has its own cached ledger. While another
  // year loads, the previous one's figures stay in place although `selectedYear` has already
  // changed. The table is keyed by the year and is mounted afresh on each change, which drops the
  // scroll position of the year before.
  const ledger = useQuery({
    queryKey: [
      ['movements', 'catalogue', 'prescriptions', 'lots', 'sales', 'users'],
      'narcoticLedger',
      productId,
      selectedYear,
    ],
    queryFn: () => host.narcotics.ledger(productId, selectedYear),
    enabled: product !== undefined,
    // Another year takes its place at once; another product never shows these figures.
    placeholderData: before => (before?.product.product.id === productId ? before : undefined),
  })

  return (
    <OvPageScaffold
      title="Stupéfiants"
      backRoute="/dashboard"
      actions={ledger.data && <RegisterActions product={ledger.data.product} year={selectedYear} />}
    >
      <OvLoaded query={products} failure="Impossible de charger les stupéfiants">
        {products =>
          products.length > 0 ? (
            <div className="flex h-full flex-col gap-3 p-3">
              <div className="flex max-h-26.5 shrink-0 flex-wrap gap-2 overflow-y-auto touch:max-h-32">
                <GrowingList items={products}>
                  {({ product, stock, unitSymbol }) => (
                    <OvFilterChip
                      key={product.id}
                      label={`${product.name} · ${[formatQuantity(stock), unitSymbol].filter(Boolean).join(' ')}`}
                      hue="cyan"
                      selected={product.id === productId}
                      action={() => selectProduct(product.id)}
                      data-testid={`narcotic-${product.id}`}
                    />
                  )}
                </GrowingList>
              </div>
              <OvLoaded query={ledger} failure="Impossible de charger le registre">
                {ledger => (
                  <>
                    <NarcoticProductCard ledger={ledger} year={selectedYear} setYear={selectYear} />
                    <NarcoticLedgerTable key={selectedYear} ledger={ledger} />
                  </>
                )}
              </OvLoaded>
            </div>
          ) : (
            <OvEmptyState
              pattern="corner"
              title="Aucun stupéfiant"
              text="Choisissez « Stupéfiant » dans la fiche d'un médicament pour le suivre ici."
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * Printing remains possible for a product with an `endedAt`, but its count and destruction buttons
 * are gone.
 */
function RegisterActions({ product, year }: { product: NarcoticProduct; year?: number }) {
  const { id, name } = product.product
  // Prints the year selected at the time of the click, or the whole past when there is none.
  const { busy, print } = useRegisterPrinting(() => host.narcotics.print(id, name, year))
  // Opening the destruction dialog waits for the host, so its button has a busy state of its own,
  // apart from that of printing. The count dialog needs no reading and opens directly.
  const opening = useWork()
  return (
    <>
      <HeaderActionButton icon={Printer} label="Imprimer" busy={busy} action={print} />
      {!product.endedAt && (
        <>
          <HeaderActionButton
            icon={ClipboardCheck}
            label="Comptage"
            action={() => showDialog(close => <NarcoticCountDialog narcotic={product} close={close} />)}
            data-testid="narcotic-count"
          />
          <HeaderActionButton
            icon={Flame}
            label="Destruction"
            danger
            busy={opening.busy}
            action={() => opening.run(() => openDestruction(product))}
            data-testid="narcotic-destroy"
          />
        </>
      )}
    </>
  )
}

/** With its lots read first: which one is destroyed can't be changed afterwards. */
async function openDestruction(narcotic: NarcoticProduct): Promise<void> {
  // If this reading fails, the error goes to the caller's `run` and no dialog is shown.
  const { lots } = await host.lots.lotsOfProduct(narcotic.product.id)
  showDialog(close => <NarcoticDestructionDialog narcotic={narcotic} lots={lots} close={close} />)
}
