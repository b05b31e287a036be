import { useLoaded } from '../../ui/useLoaded'

/** Working the code out takes more than all the rest of the till together. */
const loadPainting = () => Promise.all([import('../../ui/QrModulePainter'), import('../../common/qrMatrix')])

/** For the customer's telephone: on white, whatever the theme. */
export function MonnaieQrCode({ data, size }: { data: string; size: number }) {
  const [painting, coding] = useLoaded(loadPainting) ?? []
  return (
    <div className="shrink-0 rounded-[16px] bg-white" style={{ width: size, height: size, padding: size * 0.06 }}>
      {painting && coding && <painting.QrModulePainter matrix={coding.qrMatrix(data)} label="QR code Olvex Monnaie" />}
    </div>
  )
}
