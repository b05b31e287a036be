import type { DutyPeriod } from '../data/db/tables'

export const DutyKind = {
  night: 'Nuit',
  sunday: 'Dimanche',
  holiday: 'Jour férié',
  week: 'Semaine',
  other: 'Autre',
} satisfies Record<DutyPeriod['kind'], string>
export type DutyKind = keyof typeof DutyKind

/** What is stored and unknown counts as another kind. */
export const dutyKindFromName = (name: string): DutyKind =>
  Object.hasOwn(DutyKind, name) ? (name as DutyKind) : 'other'
