import { type ReactNode, useDeferredValue } from 'react'

interface WholeListProps<Item> {
  items: Item[]
  children: (item: Item) => ReactNode
}

/** As many lines of a form as a large window shows. */
const inWindow = 12

/** Draws all of a list, since each line may be looked for or filled in: first those that are seen when it opens. */
export function WholeList<Item>({ items, children }: WholeListProps<Item>) {
  const isOpen = useDeferredValue(true, false)
  return (isOpen ? items : items.slice(0, inWindow)).map(children)
}
