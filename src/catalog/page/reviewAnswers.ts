import type { PrescriptionList } from '../PrescriptionList'

/** What can be said of a product under review, in the order of the buttons; null: it is not a medicine. */
export const reviewAnswers: { list: PrescriptionList | null; key: string }[] = [
  { list: 'none', key: 'none' },
  { list: 'list2', key: 'list2' },
  { list: 'list1', key: 'list1' },
  { list: 'narcotic', key: 'narcotic' },
  { list: null, key: 'other' },
]
