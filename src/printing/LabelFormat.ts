/** The sheets of self-adhesive labels, and the receipt printer, which knows no pages. */
export const LabelFormat = {
  a4x24: { label: 'Planche A4 · 24 étiquettes (3 × 8)', columns: 3, rows: 8 },
  a4x40: { label: 'Planche A4 · 40 petites étiquettes (4 × 10)', columns: 4, rows: 10 },
  thermal: { label: 'Imprimante de tickets', columns: 1, rows: 1 },
}
export type LabelFormat = keyof typeof LabelFormat
export type SheetFormat = Exclude<LabelFormat, 'thermal'>

export interface LabelItem {
  name: string
  code: string
  /** None when prices aren't shown. */
  price?: number
  /** How many labels. */
  count: number
}

export const largestLabelCount = 999

export function labelPageCount(labels: number, format: SheetFormat): number {
  const { columns, rows } = LabelFormat[format]
  return Math.ceil(labels / (columns * rows))
}

/** Each as often as it is wanted. */
export const expandLabelItems = (items: LabelItem[]) =>
  items.flatMap(item => Array.from<LabelItem>({ length: item.count }).fill(item))
