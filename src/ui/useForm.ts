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

/** What the user has changed of what the form opened with; what was typed back counts no more. */
export function differing<Form extends object>(changes: Partial<Form>, opened: Form): Partial<Form> {
  const isDifferent = ([field, value]: [string, unknown]) => (value ?? '') !== (opened[field as keyof Form] ?? '')
  return Object.fromEntries(Object.entries(changes).filter(isDifferent)) as Partial<Form>
}
