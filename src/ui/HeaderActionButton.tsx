/*
 * Switches between two buttons on one media query: from 700px up a labelled `OvButton`, below that
 * an `OvIconButton` with the same props. Each form gets `primary`, `danger` and `busy` translated
 * into what it understands: a variant, or a border and a colour.
 */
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
  danger?: boolean | 'ghost'
  busy?: boolean
}

/** An action in the header of a page: its label goes when the window is narrow. */
export function HeaderActionButton({ primary, danger, busy, ...rest }: Props) {
  const wide = useMediaQuery('(min-width: 700px)')
  if (wide) {
    // 'ghost' has to be tested first, being truthy like `true`; either danger outranks `primary`.
    const variant = danger === 'ghost' ? 'dangerGhost' : danger ? 'danger' : primary ? 'primary' : 'secondary'
    return <OvButton {...rest} busy={busy} variant={variant} />
  }
  // `busy` is not handed to the icon button. Its action is withheld instead, and it stands after
  // the spread to replace the one in `rest`.
  const action = busy ? undefined : rest.action
  const color = danger ? 'var(--error-text)' : primary ? 'var(--brand-ink)' : undefined
  // With `danger` 'ghost' the icon takes the error colour but gets no border, unless `primary`
  // asks for one.
  return <OvIconButton {...rest} action={action} bordered={primary || danger === true} color={color} />
}
