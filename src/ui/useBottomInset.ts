import { type RefObject, useEffect, useState } from 'react'
import { toastBottomInset } from './showToast'

const bottomInsets = new Map<object, number>()

/** Keeps toasts and snack bars above a bar at the foot of the window, for as long as it is shown. */
export function useBottomInset(inset: number): void {
  useEffect(() => {
    const bar = {}
    bottomInsets.set(bar, inset)
    publish()
    return () => {
      bottomInsets.delete(bar)
      publish()
    }
  }, [inset])
}

/** For a bar of the page, which may stand above another. */
export function useBarInset(bar: RefObject<HTMLElement | null>): void {
  const [inset, setInset] = useState(0)
  useEffect(() => setInset(innerHeight - (bar.current as HTMLElement).getBoundingClientRect().top), [bar])
  useBottomInset(inset)
}

const publish = () => toastBottomInset.setState(Math.max(0, ...bottomInsets.values()))
