import { type ReactNode, useState } from 'react'
import { NearEnd } from './NearEnd'

interface GrowingListProps<Item> {
  items: Item[]
  children: (item: Item) => ReactNode
}

const portion = 40

/** Draws the beginning of a list that may be long, and more whenever its end comes near. */
export function GrowingList<Item>({ items, children }: GrowingListProps<Item>) {
  const [count, setCount] = useState(portion)
  return (
    <>
      {items.slice(0, count).map(children)}
      {count < items.length && <NearEnd key={count} reached={() => setCount(count + portion)} />}
    </>
  )
}
