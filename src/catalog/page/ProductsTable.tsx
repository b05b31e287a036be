/*
 * Shows the products as a table that mounts only the rows near the visible part, and keeps track
 * of which are ticked. The virtualiser reads the scroll position from the element behind
 * `scroller` and gives each mounted row its offset, while the body is given the full height so
 * that the scrollbar stays true. One column template, set as a CSS variable, lines up the header
 * and the rows. The selection is held by product id and trimmed to the listed products, and a bar
 * for acting on it appears as soon as one is ticked.
 */
import { useVirtualizer } from '@tanstack/react-virtual'
import clsx from 'clsx'
import { type CSSProperties, useCallback, useMemo, useState } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { moveWithArrows } from '../../ui/moveWithArrows'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvPullToRefresh } from '../../ui/OvPullToRefresh'
import type { ListedProduct } from '../sellingList'
import type { ProductsView } from './ProductsList'
import { ProductTableRow, productColumns } from './ProductTableRow'
import { SelectionBar } from './SelectionBar'

/**
 * In pixels, and equal to the `h-15` of the row at Tailwind's default spacing. Rows are not
 * measured, so changing one without the other leaves gaps or overlaps.
 */
const rowHeight = 60
/** Below the last row, for the selection bar. */
const roomBelow = 90

export function ProductsTable({ products, scroller, refresh }: ProductsView) {
  const permissions = usePermissionSet()
  const canManage = permissions.allows('products.manage')
  const showsCosts = permissions.allows('products.cost')
  const { selected, select, selectOnly } = useSelection(products)
  // With a fixed height, row 10 starts at 600. A list of 100 products makes the body 6000 pixels
  // high, plus the 90 kept free below.
  const rows = useVirtualizer({
    count: products.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    overscan: 3,
  })
  // Order and conditions must match the cells of the row and the header. The 644px is the sum of
  // the other columns' minimums with both optional parts shown: 36 + 120 + 44 + 108 + 76 + 48 +
  // 128 + 84. So at 900 pixels the name column gets at least 256, and from 984 on its minimum
  // stays at 340 and the others may grow too.
  const columns = [
    // The other columns only grow once names have room: medicines differ at the end of theirs.
    '36px minmax(min(100% - 644px, 340px), 1fr) minmax(120px, 160px) minmax(44px, 80px) minmax(108px, 120px)',
    showsCosts && 'minmax(76px, 92px) minmax(48px, 72px)',
    'minmax(128px, 166px)',
    canManage && '84px',
  ]

  return (
    <>
      <OvPullToRefresh
        ref={scroller}
        refresh={refresh}
        className="h-full overflow-hidden rounded-card border border-card bg-surface"
      >
        <table className="block" style={{ '--columns': columns.filter(Boolean).join(' ') } as CSSProperties}>
          <ProductsTableHeader
            isAllSelected={selected.size === products.length}
            isAnySelected={selected.size > 0}
            selectAll={isAll => selectOnly(isAll ? products.map(({ bundle }) => bundle.product.id) : [])}
            showsCosts={showsCosts}
          />
          <tbody
            onKeyDown={moveWithArrows}
            className="relative block [&_:is(button,input)]:scroll-mt-14"
            style={{ height: rows.getTotalSize() + roomBelow }}
          >
            {rows.getVirtualItems().map(({ key, index, start }) => {
              // Indexes run below `count`, which is the length of this same array, so the entry
              // exists.
              const { bundle } = products[index]!
              return (
                <ProductTableRow
                  key={key}
                  bundle={bundle}
                  top={start}
                  isSelected={selected.has(bundle.product.id)}
                  select={select}
                  showsCosts={showsCosts}
                  canManage={canManage}
                />
              )
            })}
          </tbody>
        </table>
      </OvPullToRefresh>
      {selected.size > 0 && <SelectionBar ids={[...selected]} clear={() => selectOnly([])} />}
    </>
  )
}

interface ProductsTableHeaderProps {
  /**
   * Compared by size alone, which is enough because the selection holds only listed ids.
   */
  isAllSelected: boolean
  isAnySelected: boolean
  /**
   * Ticks every listed product, including those whose rows are not mounted, and with `false`
   * unticks them all.
   */
  selectAll: (isAll: boolean) => void
  showsCosts: boolean
}

/**
 * The column of row actions has no title here. It comes last, so leaving its cell out shifts
 * nothing.
 */
function ProductsTableHeader({ isAllSelected, isAnySelected, selectAll, showsCosts }: ProductsTableHeaderProps) {
  return (
    <thead className="sticky top-0 z-1 block border-b border-card bg-surface">
      <tr className={clsx(productColumns, 'h-11.5')}>
        <th className="text-left">
          <OvCheckbox
            aria-label="Tout sélectionner"
            checked={isAllSelected}
            partial={isAnySelected && !isAllSelected}
            onChange={selectAll}
          />
        </th>
        <ColumnTitle text="PRODUIT" />
        <ColumnTitle text="CATÉGORIE" />
        <ColumnTitle text="UNITÉ" />
        <ColumnTitle text="PRIX DE VENTE" isFigure />
        {showsCosts && <ColumnTitle text="COÛT" isFigure />}
        {showsCosts && <ColumnTitle text="MARGE" isFigure />}
        <ColumnTitle text="STOCK" className="pl-4" />
      </tr>
    </thead>
  )
}

function ColumnTitle({ text, isFigure, className }: { text: string; isFigure?: boolean; className?: string }) {
  return <th className={clsx('pr-3 overline-label', isFigure ? 'text-right' : 'text-left', className)}>{text}</th>
}

/** The ticked products; one that leaves the list is ticked no more. */
function useSelection(products: ListedProduct[]) {
  const [ticked, selectOnly] = useState<number[]>([])
  // Derived during render, so a product that has just left the list is never passed on as
  // selected, not even for one frame. With nothing ticked, the ids of the list need not be
  // gathered.
  const selected = useMemo(() => {
    if (ticked.length === 0) return new Set<number>()
    const listed = new Set(products.map(({ bundle }) => bundle.product.id))
    return new Set(ticked.filter(id => listed.has(id)))
  }, [ticked, products])
  // Setting state while rendering makes React start this component again before its children. With
  // 3, 5 and 8 ticked and 5 filtered away, 2 is less than 3, so the state becomes 3 and 8; on the
  // next pass the sizes agree and it stops. Dropping 5 from the state as well keeps it from coming
  // back ticked when the filter is lifted.
  if (selected.size < ticked.length) selectOnly([...selected])

  // The updater form needs nothing from the render, so the function stays the same and the
  // memoised rows are not redrawn for it.
  const select = useCallback(
    (id: number, isTicked: boolean) =>
      selectOnly(ticked => (isTicked ? [...ticked, id] : ticked.filter(other => other !== id))),
    [],
  )
  return { selected, select, selectOnly }
}
