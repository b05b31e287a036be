/*
 * Checks that `readAgain` doesn't settle for a first read that began before the change.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { QueryObserver } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { queries, readAgain } from './queries'

test('what changes while a page reads it for the first time is read once more', async () => {
  let stock = 5
  const queryFn = async () => {
    const found = stock
    await pause(5)
    return found
  }
  const page = new QueryObserver(queries, { queryKey: [['lots']], queryFn })
  // Subscribing starts the first read, which takes 5 and then pauses. Joining it without reading
  // once more would leave 5 on the page.
  page.subscribe(() => undefined)

  stock = 4
  await readAgain('lots')

  expect(page.getCurrentResult().data).toBe(4)
})
