import clsx from 'clsx'
import type { ComponentProps } from 'react'

/** The amber box of everything that is given as a voucher. */
export const VoucherFrame = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div {...rest} className={clsx('w-full rounded-[18px] border border-[#f59e0b59] bg-[#f59e0b1a] p-3.5', className)} />
)
