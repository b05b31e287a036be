import { Fragment, type ReactNode, useLayoutEffect } from 'react'
import { create } from 'zustand'

interface OpenDialog {
  key: number
  content: ReactNode
  dismiss: () => void
}

const useOpenDialogs = create<OpenDialog[]>(() => [])
let lastKey = 0

/**
 * Opens a dialog over the page, from anywhere, and answers what it closes with; nothing when it was dismissed. It never
 * outlives the page.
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

/** Where those dialogs are drawn. Another `page` dismisses them all. */
export function DialogHost({ page }: { page?: string }) {
  const open = useOpenDialogs()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a dialog belongs to the page it was opened on
  useLayoutEffect(() => dismissAll, [page])
  return open.map(dialog => <Fragment key={dialog.key}>{dialog.content}</Fragment>)
}

function dismissAll(): void {
  for (const { dismiss } of useOpenDialogs.getState()) dismiss()
}
