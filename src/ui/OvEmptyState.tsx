import type { ReactNode } from 'react'
import { OvMark, type OvMarkPattern } from './OvMark'
import { useAnnounced } from './useAnnounced'

interface OvEmptyStateProps {
  title: string
  text?: string
  /** What kind of emptiness it is: see `OvMark`. */
  pattern: OvMarkPattern
  /** An `OvButton`. */
  action?: ReactNode
  'data-testid'?: string
}

/** What stands in place of a list or a page that has nothing to show, was not found or could not be loaded. */
export function OvEmptyState({ title, text, pattern, action, ...rest }: OvEmptyStateProps) {
  useAnnounced(title)
  return (
    <div
      className="flex h-full flex-col items-center justify-center-safe overflow-y-auto p-6 text-center wrap-anywhere"
      {...rest}
    >
      <OvMark pattern={pattern} />
      <div className="mt-3.5 display-15 font-bold">{title}</div>
      {text && <div className="mt-1.5 max-w-65 body-13 text-muted select-text">{text}</div>}
      {action && <div className="mt-3">{action}</div>}
    </div>
  )
}
