import { type Till, withDatabase } from '../e2e/till'

/** Where a page shows the first record of its kind. */
export function examplePath(till: Till, path: string): string {
  const reference = () => withDatabase(till, db => db.prepare('select reference from sales where id = 1').pluck().get())
  return path.replace(':id', '1').replace(':saleReference', () => String(reference()))
}
