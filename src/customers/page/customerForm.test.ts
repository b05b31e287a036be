/*
 * Runs typed credit limits through the form's check and its conversion to a draft.
 */
import { expect, test } from 'vitest'
import { customerDraft, formFaults, openedForm } from './customerForm'

test('a ceiling is an amount or none: a slip of the finger forbids no credit', () => {
  const faultOf = (creditLimit: string) => formFaults({ ...openedForm(), name: 'Awa', creditLimit }).creditLimit
  expect(['', '0', '5.000', '5.000.00', ','].map(faultOf)).toEqual([
    undefined,
    undefined,
    undefined,
    'Montant invalide',
    'Montant invalide',
  ])
  // Empty text gives null, for no ceiling, while '0' stays 0; a dot groups thousands, so '5.000'
  // is 5000.
  expect(['', '0', '5.000'].map(creditLimit => customerDraft({ creditLimit }).creditLimit)).toEqual([null, 0, 5000])
})
