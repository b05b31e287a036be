import { sum } from '../common/amounts'
import { withoutDust } from '../common/quantities'
import { productEquivalenceEquals } from './medicineEquivalence'
import { type BroughtBack, prescribedItems, renewedAtFirst } from './PrescriptionView'
import { equivalentsOf, relatedTo, type Served, servedFor } from './servedFor'

export interface ServedItem extends Served {
  quantity: number
  boxId: number
  unitsInBox: number
}

interface PrescribedItem extends ServedItem, BroughtBack {
  id: number
  timesAtOnce: number
}

export interface ServedRenewal {
  items: ServedItem[]
  /** How many renewals it was, as the pharmacist said; none when it was the rest of the time before. */
  times: number
}

/** By the item's id. */
type Times = Map<number, number>

/**
 * No medicine is ahead of the others by more than the renewals that were served at once. What was served of it beyond that
 * was for another one of its molecule.
 */
export function withTimesRenewed<T extends PrescribedItem>(items: T[], renewals: ServedRenewal[], allowed: number) {
  const prescribed = prescribedItems(items)
  const times: Times = new Map(items.map(item => [item.id, renewedAtFirst(item)]))
  for (const renewal of withRests(renewals)) {
    const most = Math.min(allowed, begun(times) + renewal.times)
    serve(times, renewal.items, prescribed, items)
    for (const item of prescribed) {
      passOn(times, item, relatedTo(item, prescribed), most)
      times.set(item.id, Math.min(most, times.get(item.id)!))
    }
  }
  return items.map(item => ({ ...item, timesRenewed: withoutDust(times.get(item.id)!) }))
}

/** What was left of a time, and fetched later, is of that time: of the first one, when no renewal came before. */
function withRests(renewals: ServedRenewal[]): ServedRenewal[] {
  const whole: ServedRenewal[] = []
  for (const renewal of renewals) {
    const last = whole.at(-1)
    if (renewal.times > 0) whole.push(renewal)
    else if (last) whole[whole.length - 1] = { ...last, items: [...last.items, ...renewal.items] }
  }
  return whole
}

/** Of which medicine these are more than one renewal, and how many they can be; none when there is no doubt. */
export function renewedAtOnce<T extends PrescribedItem & { timesRenewed: number }>(
  served: ServedItem[],
  items: T[],
  allowed: number,
): { item: T; most: number } | undefined {
  const prescribed = prescribedItems(items)
  const times: Times = new Map(items.map(({ id, timesRenewed }) => [id, timesRenewed]))
  const before = begun(times)
  serve(times, served, prescribed, items)
  const most = Math.min(allowed, begun(times)) - before
  const item = prescribed.find(({ id }) => withoutDust(times.get(id)!) > before + 1)
  return item && most > 1 ? { item, most } : undefined
}

/** Those that were served in part are begun, too. */
const begun = (times: Times) => Math.ceil(withoutDust(Math.max(0, ...times.values())))

/** Adds what was served, shared out among equivalents. What fits no medicine, be it brought back, counts for all. */
function serve(times: Times, served: ServedItem[], prescribed: PrescribedItem[], items: PrescribedItem[]): void {
  const add = ({ id }: PrescribedItem, part: number) => times.set(id, times.get(id)! + part)
  for (const medicine of served) {
    const replaced = servedFor(medicine, prescribed)
    const equivalent =
      replaced.find(({ boxId }) => boxId === medicine.boxId) ??
      replaced.find(item => productEquivalenceEquals(item, medicine))
    if (equivalent) add(equivalent, inBoxes(medicine) / inBoxes(equivalent))
    else for (const item of replaced) add(item, 1)
  }
  if (!served.some(medicine => servedFor(medicine, items).length > 0)) for (const item of prescribed) add(item, 1)
  for (const item of prescribed) {
    const equivalents = equivalentsOf(item, prescribed)
    const boxes = sum(equivalents.map(one => times.get(one.id)! * inBoxes(one)))
    passOn(times, item, equivalents, Math.ceil(withoutDust(boxes / sum(equivalents.map(inBoxes)))))
  }
}

/** Counts what was served of one beyond so many times for those that were served less. */
function passOn(times: Times, from: PrescribedItem, related: PrescribedItem[], most: number): void {
  for (const to of related) {
    const surplus = (times.get(from.id)! - most) * inBoxes(from)
    const passed = Math.min(surplus, (most - times.get(to.id)!) * inBoxes(to))
    if (passed <= 0) continue
    times.set(from.id, times.get(from.id)! - passed / inBoxes(from))
    times.set(to.id, times.get(to.id)! + passed / inBoxes(to))
  }
}

const inBoxes = ({ quantity, unitsInBox }: ServedItem) => quantity / unitsInBox
