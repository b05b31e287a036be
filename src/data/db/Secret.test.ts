/*
 * Checks that a `Secret` stays out of strings, JSON, inspection and copies, while `reveal` still
 * gives it.
 */
import { inspect } from 'node:util'
import { pack, unpack } from 'msgpackr'
import { expect, test } from 'vitest'
import { Secret } from './Secret'

test('a secret shows itself to whoever asks for it by name, and in no text', () => {
  const secret = new Secret('907718')
  const texts = [
    `${secret}`,
    JSON.stringify({ secret }),
    inspect({ secret }, { showHidden: true, customInspect: false }),
    inspect([secret]),
    JSON.stringify(unpack(pack({ secret }))),
    JSON.stringify(structuredClone({ secret })),
  ]
  // Filtering makes a failed test print the texts that leak.
  expect(texts.filter(text => text.includes('907718'))).toEqual([])
  expect(secret.reveal()).toBe('907718')
})
