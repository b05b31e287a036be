/*
 * Lets a worker with a heap of 8 MB run out of memory and checks that its error becomes advice
 * that somebody can follow.
 */
import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { expect, test } from 'vitest'
import { readableFault } from './readableFault'

test('work that takes more memory than there is says what to do', async () => {
  const work = 'const kept = []; for (;;) kept.push(Array(1000).fill({}))'
  const [fault] = await once(new Worker(work, { eval: true, resourceLimits: { maxOldGenerationSizeMb: 8 } }), 'error')
  expect(readableFault(fault)).toHaveProperty('message', expect.stringContaining("choisissez moins d'articles"))
})
