import { Fragment, type ReactNode, useEffect } from 'react'
import { create } from 'zustand'

interface OpenDialog {
  key: number
  content: ReactNode
  dismiss: () => void
}

const useOpenDialogs = create<OpenDialog[]>(() => [])
let lastKey = 0

/**
 * Opens a dialog over the page, from anywhere, and answers what it closes with; nothing when it was dismissed.
 *
 *     const covers = await showDialog<number>(close => <CoversDialog close={close} />)
 */
export function showDialog<Answer = void>(
  render: (close: (answer?: Answer) => void) => ReactNode,
): Promise<Answer | undefined> {
  return new Promise(resolve => {
    const key = ++lastKey
    const close = (answer?: Answer) => {
      useOpenDialogs.setState(open => open.filter(dialog => dialog.key !== key), true)
      resolve(answer)
    }
    useOpenDialogs.setState(open => [...open, { key, content: render(close), dismiss: () => close() }], true)
  })
}

/** Where those dialogs are drawn. Its removal dismisses them all. */
export function DialogHost() {
  const open = useOpenDialogs()
  useEffect(
    () => () =>
      useOpenDialogs.getState().forEach(dialog => {
        dialog.dismiss()
      }),
    [],
  )
  return open.map(dialog => <Fragment key={dialog.key}>{dialog.content}</Fragment>)
}
