import { sum } from '../common/amounts'
import { withoutDust } from '../common/quantities'
import { productEquivalenceEquals, tellSameBox } from './medicineEquivalence'
import { type BroughtBack, type DispensedItem, prescribedItems } from './PrescriptionView'
import { equivalentsOf, relatedTo, type Served, servedFor } from './servedFor'

interface ServedItem extends Served, BroughtBack, Pick<DispensedItem, 'id' | 'productName' | 'quantity'> {
  boxId: number
  unitsInBox: number
}

/** By the item's id. */
type Times = Map<number, number>

/**
 * What was prescribed of one molecule is renewed together: a box too many of one was served for its equivalent that lacks
 * one. So it was for another strength, if that was left out of the same renewal, or if its own renewals were used up.
 */
export function withTimesRenewed<T extends ServedItem>(
  items: T[],
  renewals: { items: ServedItem[] }[],
  allowed: number,
) {
  const prescribed = prescribedItems(items)
  const served = renewals.map(renewal => partsServed(renewal.items, items))
  const times = new Map(items.map(({ id }) => [id, sum(served.map(parts => parts.get(id) ?? 0))]))
  passOnToEquivalents(times, prescribed)
  for (const item of aheadIn(times, prescribed)) {
    const related = relatedTo(item, prescribed)
    const own = sum(served.map(parts => Math.min(parts.get(item.id) ?? 0, wholeTimes(parts, related))))
    passOn(times, item, related, Math.min(allowed, own))
  }
  for (const item of prescribed)
    times.set(item.id, Math.min(times.get(item.id)!, monthsServed(served, item, prescribed)))
  return items.map(item => ({ ...item, timesRenewed: withoutDust(times.get(item.id)!) }))
}

/**
 * At most, as the other medicines show: two boxes beside one of each are those of one month, of which the first had been
 * served in part, unless the others' second month is fetched later. Without others nobody can tell.
 */
function monthsServed(served: Times[], item: ServedItem, prescribed: ServedItem[]): number {
  const related = relatedTo(item, prescribed)
  const others = prescribed.filter(other => !related.includes(other))
  const isAlone = (parts: Times) => others.every(({ id }) => !parts.get(id))
  const own = served.map(parts => Math.min(wholeTimes(parts, related), isAlone(parts) ? Number.POSITIVE_INFINITY : 1))
  const ofOthers = others.map(other => sum(served.map(parts => wholeTimes(parts, relatedTo(other, prescribed)))))
  return Math.max(sum(own), Math.min(...ofOthers.filter(months => months > 0)))
}

function passOnToEquivalents(times: Times, prescribed: ServedItem[]): void {
  for (const item of aheadIn(times, prescribed)) passOn(times, item, equivalentsOf(item, prescribed))
}

/** Those that may have been served for another one. */
const aheadIn = (times: Times, prescribed: ServedItem[]) => prescribed.filter(({ id }) => (times.get(id) ?? 0) > 1)

/** How often these were served, had their boxes been shared out evenly; a time that was begun is one. */
function wholeTimes(times: Times, items: ServedItem[]): number {
  const boxes = sum(items.map(item => (times.get(item.id) ?? 0) * inBoxes(item)))
  return Math.ceil(withoutDust(boxes / sum(items.map(inBoxes))))
}

/** Counts what was served of one beyond its own times for those that were served less. */
function passOn(times: Times, from: ServedItem, related: ServedItem[], own = 0): void {
  const timesOf = ({ id }: ServedItem) => times.get(id) ?? 0
  const whole = wholeTimes(times, related)
  for (const to of related) {
    const surplus = (timesOf(from) - Math.max(own, whole)) * inBoxes(from)
    const passed = Math.min(surplus, (whole - timesOf(to)) * inBoxes(to))
    if (passed <= 0) continue
    times.set(from.id, timesOf(from) - passed / inBoxes(from))
    times.set(to.id, timesOf(to) + passed / inBoxes(to))
  }
}

/**
 * By medicine, how much of it a renewal has served: two boxes for one are those of two months, unless they are another's,
 * which may be smaller. One that fits none of them, be it brought back, counts for all.
 */
function partsServed(served: ServedItem[], items: ServedItem[]): Times {
  const prescribed = prescribedItems(items)
  const parts: Times = new Map()
  const add = ({ id }: ServedItem, part: number) => parts.set(id, (parts.get(id) ?? 0) + part)
  for (const medicine of served) {
    const replaced = servedFor(medicine, prescribed)
    const equivalent =
      replaced.find(({ boxId }) => boxId === medicine.boxId) ??
      replaced.find(item => productEquivalenceEquals(item, medicine))
    if (equivalent) {
      const isSameBox = equivalent.boxId === medicine.boxId || tellSameBox(equivalent.productName, medicine.productName)
      const most = isSameBox ? Number.POSITIVE_INFINITY : sum(replaced.map(inBoxes))
      add(equivalent, Math.min(most, inBoxes(medicine)) / inBoxes(equivalent))
    } else for (const item of replaced) add(item, 1)
  }
  passOnToEquivalents(parts, prescribed)
  const isPrescribed = served.some(medicine => servedFor(medicine, items).length > 0)
  return isPrescribed ? parts : new Map(prescribed.map(({ id }) => [id, 1]))
}

const inBoxes = ({ quantity, unitsInBox }: ServedItem) => quantity / unitsInBox
