import type { ReactNode } from 'react'
import { BrandMark } from '../../ui/BrandMark'
import { OvAmbientBackground } from '../../ui/OvAmbientBackground'
import { OvGlassCard } from '../../ui/OvGlassCard'

interface SignInPageProps {
  /** Title and text, in their own sizes. */
  heading: ReactNode
  width: number
  children: ReactNode
  /** Stands under the card. */
  below?: ReactNode
}

/** A form in the middle of its own page, under the mark of the application. */
export function SignInPage({ heading, width, children, below }: SignInPageProps) {
  return (
    <main className="relative isolate h-[calc(100%-env(keyboard-inset-height,0px))] overflow-y-auto">
      <div className="fixed inset-0 -z-10">
        <OvAmbientBackground />
      </div>
      <div
        className="mx-auto flex min-h-full flex-col items-center justify-center px-6 py-4 text-center"
        style={{ maxWidth: width + 48 }}
      >
        <BrandMark size={72} glow />
        <div className="mt-3 mb-4 flex flex-col gap-1">{heading}</div>
        <OvGlassCard onDecor strong spacing={24} className="flex w-full flex-col gap-4 text-left">
          {children}
        </OvGlassCard>
        {below}
      </div>
    </main>
  )
}
