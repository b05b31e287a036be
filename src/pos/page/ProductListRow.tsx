/*
 * Draws one article as a line of the list, in one of three column layouts that the list's header
 * can share. A transparent button covers the whole row and takes the main press: an article in
 * stock goes to chooseSaleTypeAndAdd, one that has run out goes to replaceWithEquivalent. The
 * smaller buttons for units and equivalents lie above that cover and have actions of their own.
 * The parent decides the layout, while the helpers below work out icon, stock figure and spoken
 * label from the same bundle.
 */
import clsx from 'clsx'
import { ArrowLeftRight, type LucideIcon, Pill, Plus, Snowflake, Split } from 'lucide-react'
import { memo } from 'react'
import { asksBeforeAdding, chooseSaleTypeAndAdd } from '../../cart/page/chooseSaleTypeAndAdd'
import { hueForColorHex } from '../../catalog/hueForColorHex'
import { PrescriptionList } from '../../catalog/PrescriptionList'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { guessCategoryStyle } from '../../catalog/page/guessCategoryStyle'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { ProductPhoto } from '../../catalog/page/ProductThumbnail'
import { ReviewPendingChip } from '../../catalog/page/ReviewPendingChip'
import { photoAddress } from '../../catalog/photoAddress'
import { stockLevel } from '../../catalog/stockLevel'
import { formatQuantity, formatUnitPrice, plural } from '../../common/format'
import { replaceWithEquivalent } from '../../pharmacy/page/replaceWithEquivalent'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { articleSubtitle, coldStorage, isAllExpired, isLotEnding, lotToSell, shownStock } from '../articleFigures'
import { pickSaleUnitToAdd } from './pickSaleUnitToAdd'
import { useEquivalentCount } from './useEquivalentCount'
import { useInCart } from './useInCart'

/** Picture, name, lot to sell, stock, price, what is in the cart. */
export const articleColumns = {
  wide: 'grid grid-cols-[36px_minmax(0,1fr)_138px_104px_112px_38px] items-center gap-x-2.5 px-3',
  narrow: 'grid grid-cols-[36px_minmax(0,1fr)_84px_102px_38px] items-center gap-x-2.5 px-3',
  /** The name has a line of its own, above the figures. */
  compact: 'grid grid-cols-[36px_minmax(0,1fr)_auto_30px] items-center gap-x-2.5 gap-y-0.5 px-3',
}

interface ProductListRowProps {
  bundle: ProductBundle
  /**
   * Gives the lot a column of its own. It is tested before isCompact, so it would win if both were
   * set.
   */
  isWide: boolean
  /**
   * The name spans three of the four columns, which pushes stock, price and cart count to a second
   * grid line. The stock starts at column 2 there, leaving the space under the picture empty.
   */
  isCompact: boolean
}

export const ProductListRow = memo(function ProductListRow({ bundle, isWide, isCompact }: ProductListRowProps) {
  const { product, sellingPrice } = bundle
  const inCart = useInCart(product.id)
  const isOut = stockLevel(bundle) === 'out'
  const subtitle = articleSubtitle(bundle)
  const lot = lotToSell(bundle)
  // Without the lot column the lot joins the subtitle: "500 mg" and "Lot A" give "500 mg · Lot A",
  // and in a wide row just "500 mg". Filtering first avoids a stray separator when one of them is
  // missing.
  const secondLine = [subtitle, !isWide && lot].filter(Boolean).join(' · ')
  // With content-visibility the browser skips the rendering of rows that are off screen. They
  // count as 80px high until they have been rendered once, after which the browser uses the height
  // it remembers, so the scrollbar stays roughly right. The row is relative because the covering
  // button is placed against it, and that button repeats only where a press neither asks a
  // question nor opens the equivalents.
  return (
    <div
      className={clsx(
        'relative min-h-15 border-b border-card py-2 [contain-intrinsic-height:auto_80px] [content-visibility:auto] touch:min-h-18',
        articleColumns[isWide ? 'wide' : isCompact ? 'compact' : 'narrow'],
        inCart > 0 ? 'bg-brand-tint' : 'hover:bg-surface-hovered',
      )}
      data-row={product.id}
      data-testid={`pos-row-${product.id}`}
    >
      <button
        type="button"
        aria-label={accessibleLabel(bundle, subtitle, isOut, inCart)}
        data-repeats={!(isOut || asksBeforeAdding(bundle)) || undefined}
        onClick={() => (isOut ? replaceWithEquivalent(bundle) : chooseSaleTypeAndAdd(bundle))}
        className="absolute inset-0"
      />
      <ArticlePicture bundle={bundle} isOut={isOut} />
      <div className={clsx('min-w-0', isCompact && 'col-span-3')}>
        <div className="flex flex-wrap items-center gap-x-2 gap-y-[3px]">
          <span className={clsx('leading-[1.25] font-semibold wrap-anywhere touch:text-[15px]', isOut && 'text-muted')}>
            {product.name}
          </span>
          <PrescriptionListBadge list={bundle.pharmacy.medicine?.prescriptionList ?? null} />
          {bundle.pharmacy.underReview && <ReviewPendingChip />}
          {(!isCompact || isOut || inCart > 0) && <ArticleActions bundle={bundle} isOut={isOut} isWide={isWide} />}
          <ColdChain storage={coldStorage(bundle)} />
        </div>
        {secondLine && <div className="truncate body-12.5 text-muted">{secondLine}</div>}
      </div>
      {isWide && (
        <div
          className={clsx('line-clamp-2 body-12.5', isLotEnding(bundle) ? 'font-semibold text-warn-ink' : 'text-muted')}
        >
          {lot}
        </div>
      )}
      <ArticleStock bundle={bundle} isCompact={isCompact} />
      <OvMoneyText
        amount={sellingPrice}
        size={16}
        align="right"
        color={isOut ? 'var(--muted)' : undefined}
        className="whitespace-normal!"
      />
      <span className="flex justify-center text-brand-ink">
        {inCart > 0 ? <OvCountBadge count={Math.ceil(inCart)} tone="brand" /> : !isOut && <Icon icon={Plus} />}
      </span>
    </div>
  )
})

/**
 * The covering button has no content, so this text is all it can announce; it gathers what the
 * cells of the row show separately.
 */
function accessibleLabel(bundle: ProductBundle, subtitle: string, isOut: boolean, inCart: number): string {
  const { medicine, underReview } = bundle.pharmacy
  // A product that is no medicine and a medicine without a list both end up as 'none', which keeps
  // the lookup in PrescriptionList to real lists.
  const list = medicine?.prescriptionList ?? 'none'
  // Having run out takes the place of the stock figure, and an article whose stock isn't tracked
  // says nothing about it. Expiry is a separate part and can follow either.
  const parts = [
    bundle.product.name,
    subtitle,
    list !== 'none' && PrescriptionList[list].detail,
    underReview && 'liste à vérifier',
    formatUnitPrice(bundle.sellingPrice),
    isOut ? 'en rupture' : bundle.product.trackStock && `stock ${shownStock(bundle)}`,
    isAllExpired(bundle) && 'périmé',
    inCart > 0 && `${formatQuantity(inCart)} au panier`,
  ]
  return parts.filter(Boolean).join(', ')
}

function ArticlePicture({ bundle, isOut }: { bundle: ProductBundle; isOut: boolean }) {
  const { product, category, pharmacy } = bundle
  // A medicine gets the pill whatever its category is; the category's name is consulted only for
  // the rest. The colour comes from the category in both cases, unless the article is out and
  // turns neutral.
  const icon = pharmacy.medicine ? Pill : guessCategoryStyle(category?.name)
  return (
    <span className="block size-9 overflow-hidden rounded-[11px]">
      <ProductPhoto
        key={product.image}
        address={photoAddress(product)}
        fallback={
          <OvIconBadge
            icon={icon}
            hue={hueForColorHex(category?.color)}
            tone={isOut ? 'neutral' : undefined}
            size={36}
          />
        }
      />
    </span>
  )
}

interface ArticleActionsProps {
  bundle: ProductBundle
  isOut: boolean
  isWide: boolean
}

/**
 * A compact row mounts this only when the article is out or already in the cart, so the other
 * compact rows have no such buttons and don't ask for an equivalent count.
 */
function ArticleActions({ bundle, isOut, isWide }: ArticleActionsProps) {
  const { id } = bundle.product
  const equivalents = useEquivalentCount(bundle)
  // For 2 equivalents in stock this gives "2 équivalents". Outside wide rows just "2" is visible,
  // and the full label moves to the tooltip. With none the button isn't drawn, so "0" never
  // appears.
  const label = isOut ? 'Remplacer' : `${equivalents} équivalent${plural(equivalents)}`
  // Selling by the unit is offered only while the article isn't out, but equivalents are offered
  // in both cases, since they are what can replace it.
  return (
    <>
      {bundle.hasSaleUnits && !isOut && (
        <RowAction
          icon={Split}
          label="À l'unité"
          text={isWide ? "À l'unité" : undefined}
          action={() => pickSaleUnitToAdd(bundle)}
          testId={`split-${id}`}
        />
      )}
      {equivalents > 0 && (
        <RowAction
          icon={ArrowLeftRight}
          label={label}
          text={isWide ? label : String(equivalents)}
          action={() => replaceWithEquivalent(bundle)}
          testId={`equivalents-${id}`}
        />
      )}
    </>
  )
}

interface RowActionProps {
  icon: LucideIcon
  label: string
  /** What there is room for. */
  text?: string
  action: () => void
  testId: string
}

/** Small beside a name, and as high as a finger needs where fingers press. */
function RowAction({ icon, label, text, action, testId }: RowActionProps) {
  // The relative position matters: it paints this button above the row's covering one, which comes
  // earlier in the row. Without it a press here would land on the cover and trigger the row's own
  // action. The tooltip is left out when the visible text already says the same.
  return (
    <button
      type="button"
      aria-label={label}
      data-tooltip={text === label ? undefined : label}
      onClick={action}
      className="relative inline-flex h-6 min-w-7 items-center justify-center gap-1 rounded-full border border-control bg-surface px-2 text-[11.5px] font-semibold text-secondary hover:border-control-hovered hover:text-strong touch:h-9 touch:min-w-11 touch:px-3 touch:text-[12.5px]"
      data-testid={testId}
    >
      <Icon icon={icon} size={13} />
      {text}
    </button>
  )
}

function ColdChain({ storage }: { storage?: string }) {
  if (!storage) return null
  // Raised above the covering button like the row's actions, otherwise the pointer would never
  // reach it and its tooltip couldn't show.
  return (
    <span role="img" aria-label={storage} data-tooltip={storage} className="relative inline-flex text-(--hue-sky-ink)">
      <Icon icon={Snowflake} size={15} />
    </span>
  )
}

function ArticleStock({ bundle, isCompact }: { bundle: ProductBundle; isCompact: boolean }) {
  // May be infinite, which is why it is tested with isFinite before being printed.
  const { openableUnits, pharmacy } = bundle
  // Shown as an extra beside the main figure: 20 openable and 3 expired add "+ 20 en boîtes" and
  // "+ 3 périmés" under it.
  const expired = pharmacy.expiredLotQuantity
  return (
    <div
      className={clsx(
        'min-w-0 tabular-nums',
        isCompact ? 'col-start-2 flex flex-wrap items-baseline gap-x-2' : 'text-right',
      )}
    >
      <StockFigure bundle={bundle} />
      {openableUnits > 0 && Number.isFinite(openableUnits) && (
        <p className="text-[11.5px] text-muted">+ {formatQuantity(openableUnits)} en boîtes</p>
      )}
      {expired > 0 && (
        <p className="text-[11.5px] text-err-ink">
          + {formatQuantity(expired)} périmé{plural(expired)}
        </p>
      )}
    </div>
  )
}

function StockFigure({ bundle }: { bundle: ProductBundle }) {
  // Comes first, so an article whose stock isn't tracked shows no figure or chip here, whatever
  // its level.
  if (!bundle.product.trackStock) return null
  // Asked before the stock level, so that an article whose lots have all expired says so even
  // where the level would be 'out'.
  if (isAllExpired(bundle)) return <OvChip label="Périmé" tone="err" />
  const level = stockLevel(bundle)
  if (level === 'out') return <OvChip label="Rupture" tone="err" />
  if (level === 'low') return <OvChip label={shownStock(bundle)} tone="warn" />
  return <p className="truncate body-13 text-secondary">{shownStock(bundle)}</p>
}
