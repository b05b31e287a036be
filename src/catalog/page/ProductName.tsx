import { Star } from 'lucide-react'
import type { ProductBundle } from '../ProductBundle'

/** Two lines at most, and a star for what the till shows first. */
export function ProductName({ product: { name, isFeatured } }: Pick<ProductBundle, 'product'>) {
  return (
    <span className="flex items-start gap-1.5 leading-[1.25]">
      <span className="line-clamp-2 min-w-0 font-semibold wrap-anywhere">{name}</span>
      {isFeatured && (
        <Star
          role="img"
          aria-label="Vedette"
          data-tooltip="Vedette"
          size={14}
          className="relative mt-0.5 shrink-0 fill-current text-(--hue-amber-solid)"
        />
      )}
    </span>
  )
}
