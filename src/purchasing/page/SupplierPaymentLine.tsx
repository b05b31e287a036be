import { Banknote } from 'lucide-react'
import type { ReactNode } from 'react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'

interface SupplierPaymentLineProps {
  amount: number
  description: string
  trailing?: ReactNode
}

export function SupplierPaymentLine({ amount, description, trailing }: SupplierPaymentLineProps) {
  return (
    <div className="flex items-center gap-3 py-2.5">
      <OvIconBadge icon={Banknote} hue="officine" tone="ok" size={36} />
      <div className="min-w-0 flex-1">
        <OvMoneyText amount={amount} size={15} />
        <div className="line-clamp-2 body-12.5 text-muted">{description}</div>
      </div>
      {trailing}
    </div>
  )
}
