import { OvSpinner } from './OvSpinner'

/** Fills the place of what is being read. Most reads are over before it appears. */
export function OvLoading() {
  return (
    <div className="flex size-full min-h-20 items-center justify-center text-progress transition-opacity delay-200 duration-200 starting:opacity-0">
      <OvSpinner size={32} label="Chargement" />
    </div>
  )
}
