import { expect, test } from 'vitest'
import { changesAfter } from './useForm'

const opened = { customerId: 5 as number | null, name: 'Awa', phone: '', chosen: ['Coque'], due: new Date(2030, 0, 5) }
const edited = (...edits: Partial<typeof opened>[]) =>
  edits.reduce((changes, edit) => changesAfter(edit, changes, opened), {} as Partial<typeof opened>)

test.each<[Partial<typeof opened>[], object]>([
  [[{ phone: '0' }, { phone: '' }], {}],
  [[{ chosen: [] }, { chosen: ['Coque'] }, { due: new Date(2030, 0, 5) }], {}],
  [[{ phone: '0' }, { chosen: ['Coque', 'Câble'] }], { phone: '0', chosen: ['Coque', 'Câble'] }],
  // A name that was typed is no longer that of the record, even when it is the same.
  [
    [
      { customerId: null, name: 'Aw' },
      { customerId: null, name: 'Awa' },
    ],
    { customerId: null, name: 'Awa' },
  ],
])('after %j these are changed: %j', (edits, changes) => expect(edited(...edits)).toEqual(changes))
