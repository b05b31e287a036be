/*
 * Shows an issued change voucher as a QR code beside its amount and the instructions for the
 * customer. The code is drawn from the voucher's link, so scanning it yields that link. It keeps
 * no state and depends on the voucher alone.
 */
import { formatDate } from '../../common/format'
import { qrMatrix } from '../../common/qrMatrix'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { QrModulePainter } from '../../ui/QrModulePainter'
import type { IssuedVoucher } from '../../vouchers/IssuedVoucher'

/** The code of a change voucher, for the customer to scan. */
export function ChangeVoucherCard({ voucher: { amount, link, expiry } }: { voucher: IssuedVoucher }) {
  // The white padding keeps a light margin around the code, which scanners need on the tinted
  // card. A voucher without an expiry drops the sentence about the date.
  return (
    <div
      className="flex w-full items-center gap-4 rounded-[18px] border border-[color-mix(in_srgb,var(--tone-warn-solid)_35%,transparent)] bg-[color-mix(in_srgb,var(--tone-warn-solid)_10%,transparent)] p-3.5"
      data-testid="monnaie-voucher"
    >
      <div className="size-37.5 shrink-0 bg-white p-2">
        <QrModulePainter matrix={qrMatrix(link)} label="Code du bon" />
      </div>
      <div className="min-w-0 flex-1">
        <p className="body-13 text-muted">Monnaie rendue en Olvex</p>
        <OvMoneyText amount={amount} size={26} />
        <p className="mt-1.5 body-12.5">
          Le client scanne ce code (ou celui du ticket) avec son téléphone.
          {expiry && ` À récupérer avant le ${formatDate(expiry)}.`}
        </p>
      </div>
    </div>
  )
}
