import { useLayoutEffect, useState } from 'react'

/**
 * Modules that are loaded when they are first drawn with. `load` is the same function at every drawing. React's `lazy`
 * would show them a third of a second late.
 */
export function useLoaded<Modules>(load: () => Promise<Modules>): Modules | undefined {
  const [modules, setModules] = useState<Modules>()
  useLayoutEffect(() => {
    load().then(setModules)
  }, [load])
  return modules
}
