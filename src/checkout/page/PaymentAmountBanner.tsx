import type { LucideIcon } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvScaleToFit } from '../../ui/OvScaleToFit'
import { type OvTone, toneBackgroundColor, toneColorPair } from '../../ui/tokens'

interface PaymentAmountBannerProps {
  label: string
  amount: number
  tone: OvTone
  icon: LucideIcon
  emphasised?: boolean
}

/** Says how a payment stands: what is to be paid, what is missing, what to give back. */
export function PaymentAmountBanner({ label, amount, tone, icon, emphasised }: PaymentAmountBannerProps) {
  const color = toneColorPair(tone)
  return (
    <div
      // Always as high: the keypad below must not move under the fingers.
      className="flex min-h-16 w-full items-center gap-3 rounded-[16px] px-3.5"
      style={{ background: toneBackgroundColor(tone) }}
      role="status"
      data-testid="pay-status"
    >
      <OvIconBadge icon={icon} hue="slate" tone={tone} size={36} solid={tone !== 'neutral'} />
      <span className="min-w-min flex-1 body-14 leading-[1.25] font-bold" style={{ color }}>
        {label}
      </span>
      <OvScaleToFit>
        <OvMoneyText amount={amount} size={emphasised ? 40 : 26} color={color} />
      </OvScaleToFit>
    </div>
  )
}
