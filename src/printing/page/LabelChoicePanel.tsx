/*
 * Lets the user set the number of labels for each ticked product, pick a format, show or hide
 * prices, and print. The counts belong to the caller and change through `setCount`; format and
 * price switch are state of this panel. Products without a barcode stay in the list but out of the
 * total and the print, and a notice offers to create codes for them. Printing goes to the receipt
 * printer or through a PDF of A4 sheets.
 */
import { Barcode, Minus, Plus, Printer, Tags, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { counterPrice, hasBarcode, type ProductBundle } from '../../catalog/ProductBundle'
import { formatCount } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { useWork } from '../../link/page/useWork'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSelect } from '../../ui/OvSelect'
import { OvSwitch } from '../../ui/OvSwitch'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { showAppSnack } from '../../ui/showAppSnack'
import { LabelFormat, type LabelItem, labelPageCount } from '../LabelFormat'
import type { LabelSelection } from '../labelSelection'
import { showPrintResult } from './showPrintResult'

interface LabelChoicePanelProps {
  /** The ticked products, in the order of the catalogue. */
  chosen: ProductBundle[]
  selection: LabelSelection
  /**
   * Gets 0 when the minus button is pressed at the last label.
   */
  setCount: (id: number, count: number) => void
}

/**
 * `Object.entries` types its keys as plain strings, hence the cast.
 */
const formats = Object.entries(LabelFormat).map(([value, { label }]) => ({ value: value as LabelFormat, label }))

export function LabelChoicePanel({ chosen, selection, setCount }: LabelChoicePanelProps) {
  const [format, setFormat] = useState<LabelFormat>('a4x24')
  const [showPrice, setShowPrice] = useState(true)
  const { busy, run } = useWork()
  // A product that is listed but has no entry in the selection counts as one label.
  const countOf = ({ product }: ProductBundle) => selection.get(product.id) ?? 1
  // Items are built from these alone, which is what allows the `!` on the barcode below.
  const labelled = chosen.filter(hasBarcode)
  // Products with codes at 3 and 2 and one without at 4 make 5. At 0 the print button gets no
  // action.
  const total = labelled.reduce((sum, bundle) => sum + countOf(bundle), 0)
  // A function, so that the list is built when printing starts and not at each render. With an
  // undefined price, the label has no price line.
  const items = (): LabelItem[] =>
    labelled.map(bundle => ({
      name: bundle.product.name,
      code: bundle.product.barcode!.trim(),
      price: showPrice ? counterPrice(bundle) : undefined,
      count: countOf(bundle),
    }))

  return (
    <OvSectionCard spacing={16} className="flex h-[55%] shrink-0 flex-col gap-3 @min-[900px]:h-auto @min-[900px]:w-100">
      <div className="-mx-1 flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-1">
        <OvSectionHeading icon={Tags} hue="slate" title={`Articles choisis (${formatCount(chosen.length)})`} />
        {chosen.length === 0 ? (
          <p className="flex-1 body-13 text-muted">Cochez les articles à étiqueter.</p>
        ) : (
          <OvVirtualList
            rows={chosen}
            label="Articles choisis"
            keyOf={idOf}
            rowHeight={44}
            className="-mx-1 min-h-24 flex-1 px-1"
          >
            {bundle => <ChosenProduct bundle={bundle} count={countOf(bundle)} setCount={setCount} />}
          </OvVirtualList>
        )}
        <MissingCodesNotice missing={chosen.filter(bundle => !hasBarcode(bundle))} />
        <hr className="border-card" />
        <OvSelect label="Format" value={format} options={formats} onChange={setFormat} />
        <OvSwitch label="Afficher le prix de vente" checked={showPrice} onChange={setShowPrice} />
      </div>
      <div className="body-13 text-secondary tabular-nums">{summary(total, format)}</div>
      <OvButton
        label={format === 'thermal' ? 'Imprimer les étiquettes' : 'Aperçu et impression'}
        icon={Printer}
        size="large"
        expand
        busy={busy}
        action={total > 0 ? () => run(() => printLabels(items(), format)) : undefined}
        data-testid="print-labels"
      />
    </OvSectionCard>
  )
}

/**
 * Outside the components, so that the list gets the same function at each render.
 */
const idOf = ({ product }: ProductBundle) => product.id

/**
 * Labels on the receipt printer have no pages, so that case returns first. On sheets of 24, 25
 * labels are announced as 2 pages.
 */
function summary(total: number, format: LabelFormat): string {
  if (format === 'thermal') return `${formatCount(total)} étiquette(s) sur l'imprimante de tickets`
  return `${formatCount(total)} étiquette(s) · ${formatCount(labelPageCount(total, format))} page(s) A4`
}

async function printLabels(items: LabelItem[], format: LabelFormat): Promise<void> {
  // Both ways are awaited inside the `try`: a promise returned without `await` would fail past the
  // `catch`, and the user would see no message.
  try {
    if (format === 'thermal') showPrintResult(await host.labels.printThermalLabels(items))
    else await printPdfA4(await host.labels.drawSheets(items, format))
  } catch (error) {
    showAppSnack(`Impression impossible : ${(error as Error).message}`, { error: true })
  }
}

interface ChosenProductProps {
  bundle: ProductBundle
  count: number
  setCount: (id: number, count: number) => void
}

/**
 * A product without a code keeps its stepper, so the count chosen now applies as soon as it has a
 * code.
 */
function ChosenProduct({ bundle, count, setCount }: ChosenProductProps) {
  const { id, name } = bundle.product
  return (
    <div className="flex items-center gap-2 py-0.5">
      {!hasBarcode(bundle) && <OvChip label="Sans code-barres" tone="warn" icon={TriangleAlert} />}
      <span className="min-w-0 flex-1 body-13.5 text-strong wrap-anywhere">{name}</span>
      <LabelQuantityStepper name={name} count={count} onChange={count => setCount(id, count)} />
    </div>
  )
}

interface LabelQuantityStepperProps {
  name: string
  count: number
  onChange: (count: number) => void
}

/**
 * Shows the count it is given and reports the wished one, without limits of its own: whoever keeps
 * the count must hold it in range. `data-repeats` is undefined rather than false at the last
 * label, because React would write false into the page as text and the attribute would still be
 * there.
 */
function LabelQuantityStepper({ name, count, onChange }: LabelQuantityStepperProps) {
  return (
    <div className="flex shrink-0 items-center">
      <OvIconButton
        icon={Minus}
        compact
        // The last one takes the row away: a second press would be for the next.
        data-repeats={count > 1 || undefined}
        label={`Une étiquette de moins pour ${name}`}
        action={() => onChange(count - 1)}
      />
      <span className="min-w-8 text-center font-bold text-strong tabular-nums">{count}</span>
      <OvIconButton
        icon={Plus}
        compact
        data-repeats
        label={`Une étiquette de plus pour ${name}`}
        action={() => onChange(count + 1)}
      />
    </div>
  )
}

/** Without a code there is nothing to scan: the shop can give its own. */
function MissingCodesNotice({ missing }: { missing: ProductBundle[] }) {
  const recording = useRecording()
  const { busy, run } = useWork()
  // This must stay below the hooks: React needs them called in the same order at each render, even
  // when there is nothing to show.
  if (missing.length === 0) return null

  async function generateMissingCodes() {
    // Asked before anything is created; a refusal ends here without a message.
    if (!(await requirePermission('products.manage', 'Générer des codes-barres', recording.key))) return
    // The message gives the number that comes back, not how many products were sent.
    const created = await recording.products.assignInternalBarcodes(missing.map(idOf))
    showAppSnack(`${created} code(s)-barres interne(s) créé(s)`)
  }

  return (
    <div className="flex flex-col gap-2">
      <OvCallout
        icon={TriangleAlert}
        tone="warn"
        title={`${missing.length} article(s) sans code-barres : ils ne seront pas imprimés.`}
        text="Générez un code interne (préfixe 200, réservé aux magasins) pour pouvoir les scanner."
      />
      <OvButton
        label="Générer les codes manquants"
        icon={Barcode}
        variant="secondary"
        size="small"
        className="self-start"
        busy={busy}
        action={() => run(generateMissingCodes)}
        data-testid="generate-missing"
      />
    </div>
  )
}
