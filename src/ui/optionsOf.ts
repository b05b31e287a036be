import type { OvOption } from './OptionBody'

/** The choices of an `OvSelect`, from a table of words and their labels. */
export const optionsOf = <Word extends string>(labels: Record<Word, string>): OvOption<Word>[] =>
  Object.entries<string>(labels).map(([value, label]) => ({ value: value as Word, label }))

/** The same from what has a name and an id. */
export const namedOptions = (named: { id: number; name: string }[]): OvOption<number>[] =>
  named.map(({ id, name }) => ({ value: id, label: name }))
