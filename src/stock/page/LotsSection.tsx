/*
 * Shows the lots of a product and, beneath them, how far their sum is from the stock. One query
 * gives both the lots and the untracked quantity. Adding, correcting and writing off start here
 * but happen in their own dialogs and flow; what those give back isn't used, so new figures reach
 * the section only through the query.
 */
import { useQuery } from '@tanstack/react-query'
import { Boxes, Ellipsis, Info, PackageMinus, Pencil, Plus, TriangleAlert } from 'lucide-react'
import { memo } from 'react'
import { formatQuantity } from '../../common/format'
import { quantityTolerance } from '../../common/quantities'
import type { ProductBatch } from '../../data/db/tables'
import { showFailure } from '../../link/page/showFailure'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoading } from '../../ui/OvLoading'
import { OvMenu } from '../../ui/OvMenu'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showDialog } from '../../ui/showDialog'
import { toneColorPair } from '../../ui/tokens'
import { lotStatusLabel, lotTitle } from '../lotLabel'
import { AddLotDialog } from './AddLotDialog'
import { CorrectLotDialog } from './CorrectLotDialog'
import { lotsOfProduct } from './lotsOfProduct'
import { writeOffLotFlow } from './writeOffLotFlow'

/** The lots of a product, on its form. What is done here is done at once. */
export const LotsSection = memo(({ productId }: { productId: number }) => {
  // The error is tested before the data further down. A failed reread therefore replaces lots that
  // were already shown, although the query still holds them.
  const { data, error } = useQuery(lotsOfProduct(productId))
  // Takes the untracked quantity from the loaded data, which is why the button has no action until
  // the data is there.
  const addLot = ({ untracked }: { untracked: number }) =>
    showDialog(close => <AddLotDialog productId={productId} untracked={untracked} close={close} />)

  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={Boxes}
        hue="orange"
        title="Lots en stock"
        trailing={
          <>
            {data && data.lots.length > 0 && <OvCountBadge count={data.lots.length} tone="neutral" />}
            <OvButton
              label="Ajouter un lot"
              icon={Plus}
              variant="secondary"
              size="small"
              action={data && (() => addLot(data))}
              data-testid="add-batch"
            />
          </>
        }
      />
      {error ? (
        <p className="text-error-text">Erreur : {error.message}</p>
      ) : data ? (
        <div>
          {data.lots.length === 0 && (
            <p className="text-muted">
              Aucun lot. Les lots sont créés à chaque réception fournisseur, ou ajoutez-en un pour le stock existant.
            </p>
          )}
          <div className="divide-y divide-card">
            {data.lots.map(lot => (
              <LotRow key={lot.id} lot={lot} />
            ))}
          </div>
          <UntrackedRest quantity={data.untracked} />
        </div>
      ) : (
        <OvLoading />
      )}
    </OvSectionCard>
  )
})

/**
 * The tone from lotStatusLabel colours both the badge and the status text, so the two can't
 * disagree.
 */
function LotRow({ lot }: { lot: ProductBatch }) {
  const { label, tone } = lotStatusLabel(lot)
  // The menu entry starts this without waiting for it, so a failure has to be caught here to be
  // shown at all.
  const writeOff = () => writeOffLotFlow(lot).catch(showFailure)
  return (
    <div className="flex items-center gap-3 py-2">
      <OvIconBadge icon={Boxes} hue="orange" tone={tone} size={36} />
      <div className="min-w-0 flex-1">
        <div className="truncate font-semibold">{lotTitle(lot)}</div>
        <div className="body-12.5" style={{ color: toneColorPair(tone) }}>
          {label}
        </div>
      </div>
      <span className="font-bold tabular-nums">{formatQuantity(lot.quantity)}</span>
      <OvMenu
        trigger={<OvIconButton icon={Ellipsis} label="Actions du lot" />}
        entries={[
          {
            label: 'Corriger la quantité',
            icon: Pencil,
            action: () => showDialog(close => <CorrectLotDialog lot={lot} close={close} />),
          },
          { label: 'Retirer du stock (périmé, abîmé)', icon: PackageMinus, danger: true, action: writeOff },
        ]}
      />
    </div>
  )
}

/**
 * The quantity is the stock minus the sum of the lots. With 10 in stock and 7 in lots it is 3,
 * told as stock without a lot; with 12 in lots it is -2, and the warning names 2, the sign being
 * turned for the text.
 */
function UntrackedRest({ quantity }: { quantity: number }) {
  // Sums of decimals seldom come out exact: 0.3 - (0.1 + 0.2) leaves a tiny negative rest. Without
  // the tolerance such a rest would raise a warning about nothing. The absolute value covers both
  // directions.
  if (Math.abs(quantity) <= quantityTolerance) return null
  // Zero has been dealt with above, so what isn't negative is a real surplus of stock.
  const isMissing = quantity < 0
  return (
    <p
      className={`mt-2 flex items-center gap-2 border-t border-card pt-3 body-13 ${isMissing ? 'text-warn-ink' : 'text-muted'}`}
    >
      <Icon icon={isMissing ? TriangleAlert : Info} size={16} />
      {isMissing
        ? `Les lots dépassent le stock de ${formatQuantity(-quantity)} : corrigez les quantités des lots.`
        : `${formatQuantity(quantity)} en stock sans lot (stock antérieur au suivi par lots).`}
    </p>
  )
}
