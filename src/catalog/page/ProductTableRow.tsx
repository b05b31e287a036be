/*
 * Draws one product as a row of a virtualised table, laid out by a grid whose column widths come
 * from the CSS variable that the table sets. The row is positioned absolutely at the offset it is
 * given, so its place does not depend on the rows around it. It keeps no state: ticking goes back
 * to the caller through `select`, and editing leaves by the route of the product. What the user
 * may see or do arrives as two flags, which decide both the cells drawn and whether a click on the
 * row opens anything.
 */
import clsx from 'clsx'
import { Pencil, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { formatQuantity } from '../../common/format'
import { go } from '../../ui/navigation'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { hueForColorHex } from '../hueForColorHex'
import type { ProductBundle } from '../ProductBundle'
import { marginRate } from '../productsList'
import { besideControls } from './besideControls'
import { deleteProduct } from './deleteProducts'
import { ProductName } from './ProductName'
import { ProductThumbnail } from './ProductThumbnail'
import { StockBadge } from './StockBadge'

/** The row of titles and those below it share their columns, which the table sets. */
export const productColumns = 'grid grid-cols-(--columns) items-center px-3'

interface ProductTableRowProps {
  bundle: ProductBundle
  /**
   * Distance in pixels from the top of the table body, as the virtualiser computed it.
   */
  top: number
  isSelected: boolean
  /**
   * Told the state wanted, not asked to toggle.
   */
  select: (id: number, isSelected: boolean) => void
  /**
   * Adds two cells, cost and margin. The header and the column template must go by the same flag,
   * or every cell after them lands in the wrong column.
   */
  showsCosts: boolean
  canManage: boolean
}

/**
 * Memoised, so scrolling redraws only rows whose props changed. That holds only while `select`
 * keeps its identity between renders of the table.
 */
export const ProductTableRow = memo(function ProductTableRow(props: ProductTableRowProps) {
  const { bundle, top, isSelected, select, showsCosts, canManage } = props
  const { product, category, unit, sellingPrice, costPrice } = bundle
  // Shared by the click on the row and the pencil button.
  const edit = () => go(`/products/${product.id}/edit`)
  return (
    <tr
      data-row={product.id}
      onClick={canManage ? besideControls(edit) : undefined}
      className={clsx(
        productColumns,
        'absolute inset-x-0 h-15 border-b border-card',
        isSelected ? 'bg-brand-tint' : canManage && 'hover:bg-surface-hovered',
      )}
      style={{ top }}
    >
      <td>
        <OvCheckbox
          aria-label={`Sélectionner ${product.name}`}
          checked={isSelected}
          onChange={isTicked => select(product.id, isTicked)}
        />
      </td>
      <td className="flex min-w-0 items-center gap-3 pr-3">
        <ProductThumbnail key={product.image} bundle={bundle} size={40} />
        <span className="min-w-0">
          <ProductName product={product} />
          <span className="block truncate font-mono text-[11.5px] text-muted">{product.sku}</span>
        </span>
      </td>
      <td className="flex min-w-0 pr-3">
        {category ? <OvChip label={category.name} hue={hueForColorHex(category.color)} /> : <None />}
      </td>
      <td className="truncate pr-3 text-secondary">{unit?.symbol ?? <None />}</td>
      <td className="min-w-0 pr-3">
        <OvMoneyText unitPrice amount={sellingPrice} size={14} align="right" className="whitespace-normal!" />
      </td>
      {showsCosts && (
        <>
          <td className="truncate pr-3 text-right text-secondary tabular-nums">
            {costPrice > 0 ? formatQuantity(costPrice) : <None />}
          </td>
          <td className="pr-3 text-right tabular-nums">
            <Margin rate={marginRate(bundle)} />
          </td>
        </>
      )}
      <td className="flex min-w-0 pl-4">
        <StockBadge bundle={bundle} />
      </td>
      {canManage && (
        <td className="flex justify-end">
          <OvIconButton icon={Pencil} label={`Modifier ${product.name}`} action={edit} />
          <OvIconButton
            icon={Trash2}
            label={`Supprimer ${product.name}`}
            color="var(--error-text)"
            action={() => deleteProduct(product)}
          />
        </td>
      )}
    </tr>
  )
})

/**
 * An undefined rate shows the dash, while a rate of 0 is a real figure: it reads "0 %" in the same
 * colour as a gain. Only below zero does the colour change.
 */
function Margin({ rate }: { rate: number | undefined }) {
  if (rate === undefined) return <None />
  return <span className={clsx('font-semibold', rate < 0 ? 'text-err-ink' : 'text-ok-ink')}>{rate}&#8239;%</span>
}

/**
 * Stands for a missing category, unit, cost or margin, so that the cell stays in the grid.
 */
const None = () => <span className="text-muted">—</span>
