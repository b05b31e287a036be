import { lazy, Suspense } from 'react'

/** Working the code out takes more than all the rest of the till together. */
const Modules = lazy(async () => {
  const [{ QrModulePainter }, { qrMatrix }] = await Promise.all([
    import('../../ui/QrModulePainter'),
    import('../../common/qrMatrix'),
  ])
  return {
    default: ({ data }: { data: string }) => <QrModulePainter matrix={qrMatrix(data)} label="QR code Olvex Monnaie" />,
  }
})

/** For the customer's telephone: on white, whatever the theme. */
export const MonnaieQrCode = ({ data, size }: { data: string; size: number }) => (
  <div className="shrink-0 rounded-[16px] bg-white" style={{ width: size, height: size, padding: size * 0.06 }}>
    <Suspense>
      <Modules data={data} />
    </Suspense>
  </div>
)
