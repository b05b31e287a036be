import { largestLabelCount } from './LabelFormat'

/** How many labels each ticked product gets. */
export type LabelSelection = ReadonlyMap<number, number>

/** `?ids=12,40&qty=3,1`, as other pages open this one. */
export function parseLabelQuantities(query: URLSearchParams): LabelSelection {
  const counts = (query.get('qty') ?? '').split(',')
  const ids = (query.get('ids') ?? '').split(',').map(Number)
  const known = ids.filter(id => id > 0 && Number.isInteger(id))
  return new Map(known.map((id, index) => [id, withinLimits(Number(counts[index]))]))
}

const withinLimits = (count: number) => Math.min(largestLabelCount, Math.max(1, Math.trunc(count) || 1))

/** One label less than one unticks the product. */
export function withCount(selection: LabelSelection, id: number, count: number): LabelSelection {
  const next = new Map(selection)
  if (count < 1) next.delete(id)
  else next.set(id, withinLimits(count))
  return next
}

/** Those that are ticked keep their count. */
export function withAll(selection: LabelSelection, ids: number[]): LabelSelection {
  return new Map([...selection, ...ids.filter(id => !selection.has(id)).map((id): [number, number] => [id, 1])])
}
