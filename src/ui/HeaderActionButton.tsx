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
  busy?: boolean
}

/** An action in the header of a page: its label goes when the window is narrow. */
export function HeaderActionButton({ primary, busy, ...rest }: Props) {
  const wide = useMediaQuery('(min-width: 700px)')
  if (wide) return <OvButton {...rest} busy={busy} variant={primary ? 'primary' : 'secondary'} />
  const action = busy ? undefined : rest.action
  return <OvIconButton {...rest} action={action} bordered={primary} color={primary ? 'var(--brand-ink)' : undefined} />
}
