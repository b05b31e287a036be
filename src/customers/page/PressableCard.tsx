import type { ReactNode } from 'react'

interface PressableCardProps {
  action: () => void
  children: ReactNode
  'data-testid': string
}

/** A bordered row that opens something, wherever it is pressed. */
export const PressableCard = ({ action, children, ...rest }: PressableCardProps) => (
  <button
    type="button"
    onClick={action}
    className="flex w-full items-center gap-3 rounded-card border border-card bg-surface p-3.5 text-left hover:bg-surface-hovered"
    {...rest}
  >
    {children}
  </button>
)
