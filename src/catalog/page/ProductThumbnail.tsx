import { type ReactNode, useState } from 'react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { hueForColorHex } from '../hueForColorHex'
import type { ProductBundle } from '../ProductBundle'
import { photoAddress } from '../photoAddress'
import { guessCategoryStyle } from './guessCategoryStyle'

/** The photo, covering its place; without one that can be shown, the fallback. */
export function ProductPhoto({ address, fallback }: { address: string | null; fallback: ReactNode }) {
  const [failed, setFailed] = useState<string>()
  if (!address || address === failed) return fallback
  return (
    <img
      src={address}
      alt=""
      loading="lazy"
      decoding="async"
      className="size-full object-cover"
      onError={() => setFailed(address)}
    />
  )
}

/** A small square with the photo, else the icon and colour of the category. */
export function ProductThumbnail({ bundle: { product, category }, size }: { bundle: ProductBundle; size: number }) {
  return (
    <span
      className="inline-block shrink-0 overflow-hidden"
      style={{ width: size, height: size, borderRadius: size * 0.3 }}
    >
      <ProductPhoto
        address={photoAddress(product)}
        fallback={
          <OvIconBadge icon={guessCategoryStyle(category?.name)} hue={hueForColorHex(category?.color)} size={size} />
        }
      />
    </span>
  )
}
