import { type RefObject, useEffect } from 'react'
import { toastRightInset } from './showToast'
import { useWidth } from './useWidth'

/** Keeps toasts and snack bars beside a panel at the right of the window, for as long as it is shown. */
export function useSideInset(panel: RefObject<HTMLElement | null>): void {
  const width = useWidth(panel)
  useEffect(() => {
    toastRightInset.setState(width, true)
    return () => toastRightInset.setState(0, true)
  }, [width])
}
