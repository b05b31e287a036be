import { useQuery } from '@tanstack/react-query'
import type { ComponentProps } from 'react'
import { host } from '../../link/page/host'
import { BarcodeField } from '../../ui/BarcodeField'
import { openPage } from '../../ui/navigation'
import { normalizeScanCode } from '../normalizeScanCode'

interface ProductBarcodeFieldProps extends ComponentProps<typeof BarcodeField> {
  /** Whose barcode it is; none for a new product. */
  productId?: number
}

/** Says at once when another product has the barcode, and leads to it: an inactive one is in no list. */
export function ProductBarcodeField({ productId, ...field }: ProductBarcodeFieldProps) {
  const barcode = normalizeScanCode(field.value)
  const { data } = useQuery({
    queryKey: [['catalogue'], 'barcode', barcode],
    queryFn: async () => (await host.catalogue.findProductByCode(barcode))?.product ?? null,
    enabled: barcode !== '',
  })
  const namesake = data && data.id !== productId && data.barcode === barcode ? data : undefined
  return (
    <BarcodeField
      {...field}
      error={
        namesake && (
          <>
            Ce code-barres est déjà utilisé par « {namesake.name} ».{' '}
            <button
              type="button"
              className="rounded-sm font-semibold underline"
              onClick={() => openPage(`/products/${namesake.id}/edit`)}
            >
              Ouvrir sa fiche
            </button>
          </>
        )
      }
    />
  )
}
