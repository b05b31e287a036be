import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { OvButton } from './OvButton'
import { OvIconButton } from './OvIconButton'
import { useMediaQuery } from './useMediaQuery'

type Props = Omit<ComponentProps<'button'>, 'children' | 'disabled' | 'color'> & {
  icon: LucideIcon
  label: string
  action?: () => void
  primary?: boolean
}

/** An action in the header of a page: its label goes when the window is narrow. */
export function HeaderActionButton({ primary, ...rest }: Props) {
  const wide = useMediaQuery('(min-width: 700px)')
  if (wide) return <OvButton {...rest} variant={primary ? 'primary' : 'secondary'} />
  return <OvIconButton {...rest} bordered={primary} color={primary ? 'var(--brand-ink)' : undefined} />
}
