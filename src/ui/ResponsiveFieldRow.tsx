import type { ReactNode } from 'react'

/** Fields in pairs, one under the other where two would be narrower than 260. */
export function ResponsiveFieldRow({ children }: { children: ReactNode }) {
  return (
    <div className="@container">
      <div className="grid grid-cols-1 gap-4 @min-[520px]:grid-cols-2">{children}</div>
    </div>
  )
}
