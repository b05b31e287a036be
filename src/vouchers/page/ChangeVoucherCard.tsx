import { formatDate } from '../../common/format'
import { OvMoneyText } from '../../ui/OvMoneyText'
import type { IssuedVoucher } from '../IssuedVoucher'
import { MonnaieQrCode } from './MonnaieQrCode'
import { VoucherFrame } from './VoucherFrame'

/** The code of a change voucher, for the customer to scan. */
export const ChangeVoucherCard = ({ voucher: { amount, link, expiresAt } }: { voucher: IssuedVoucher }) => (
  <VoucherFrame className="flex items-center gap-4" data-testid="monnaie-voucher">
    <MonnaieQrCode data={link} size={150} />
    <div className="min-w-0 flex-1">
      <p className="body-13 text-muted">Monnaie rendue en Olvex</p>
      <OvMoneyText amount={amount} size={26} />
      <p className="mt-1.5 body-12.5">
        Le client scanne ce code (ou celui du ticket) avec son téléphone. À récupérer avant le {formatDate(expiresAt)}.
      </p>
    </div>
  </VoucherFrame>
)
