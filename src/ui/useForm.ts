import { useState } from 'react'

export type Faults<Form> = { [Name in keyof Form]?: string }

type TextName<Form> = {
  [Name in keyof Form]-?: string extends Form[Name] ? Name : never
}[keyof Form]

/**
 * What a form holds and what is wrong with it, by field.
 *
 *     const { form, change, field } = useForm({ name: '', isActive: true })
 *     <OvTextField label="Nom" {...field('name')} />
 *     <OvSwitch label="Actif" checked={form.isActive} onChange={isActive => change({ isActive })} />
 */
export function useForm<Form extends object>(initial: Form | (() => Form)) {
  const [form, setForm] = useState(initial)
  const [faults, setFaults] = useState<Faults<Form>>({})
  function change(edit: Partial<Form>) {
    setForm(form => ({ ...form, ...edit }))
    // What is being mended is wrong no more.
    const edited = Object.keys(edit).map(field => [field, undefined])
    setFaults(faults => ({ ...faults, ...Object.fromEntries(edited) }))
  }
  return { form, change, faults, setFaults, field: textFields(form, change, faults) }
}

/** Binds text fields by name. */
export function textFields<Form>(form: Form, change: (edit: Partial<Form>) => void, faults: Faults<Form>) {
  return (name: TextName<Form>) => ({
    value: (form[name] ?? '') as string,
    onChange: (text: string) => change({ [name]: text } as Partial<Form>),
    error: faults[name],
  })
}

/**
 * What the user has changed of what the form opened with; what was typed back counts no more. Fields that mean
 * something only together, such as an amount and its unit, are named as a group: all of them count, or none.
 */
export function differing<Form extends object>(
  changes: Partial<Form>,
  opened: Form,
  ...groups: (keyof Form)[][]
): Partial<Form> {
  const isDifferent = (field: keyof Form) => field in changes && !isSame(changes[field], opened[field])
  const groupOf = (field: keyof Form) => groups.find(group => group.includes(field)) ?? [field]
  const changed = Object.entries(changes).filter(([field]) => groupOf(field as keyof Form).some(isDifferent))
  return Object.fromEntries(changed) as Partial<Form>
}

/** Days and lists are the same when they say the same. */
export function isSame(one: unknown, other: unknown): boolean {
  const areObjects = typeof one === 'object' && typeof other === 'object'
  return (one ?? '') === (other ?? '') || (areObjects && JSON.stringify(one) === JSON.stringify(other))
}

/**
 * What the user has changed with one more edit, whose fields belong together. It stays, even when the record itself has
 * become the same since.
 */
export function changesAfter<Form extends object>(
  edit: Partial<Form>,
  changes: Partial<Form>,
  opened: Form,
): Partial<Form> {
  const others = Object.entries(changes).filter(([field]) => !(field in edit))
  const edited = Object.keys(edit) as (keyof Form)[]
  return { ...(Object.fromEntries(others) as Partial<Form>), ...differing(edit, opened, edited) }
}
