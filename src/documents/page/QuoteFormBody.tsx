/*
 * Draws the editable body of a quote: the client, the lines, then discount, notes and totals. The
 * form's values live with the caller. Each section reads them from `form` and hands back just the
 * fields it alters through `change`, so the totals follow the form at each render. The same
 * `place` element holds the page and bounds the hand scanner, whose codes take the same path into
 * the lines as a picked suggestion. `isLocked` disables the inputs, removes the means to add a
 * line and explains at the top why the quote is closed.
 */
import { useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import { Info, List, Plus, User } from 'lucide-react'
import { type ReactNode, type RefObject, useCallback, useRef } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { ProductSuggestField, pickByCode } from '../../catalog/page/ProductSuggestField'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { startOfDay } from '../../common/days'
import { formatMoney, formatUnitPrice } from '../../common/format'
import { CustomerNameField } from '../../customers/page/CustomerNameField'
import { host } from '../../link/page/host'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { Form } from '../../ui/Form'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextArea } from '../../ui/OvTextArea'
import { useHandScanner } from '../../ui/useHandScanner'
import { WholeList } from '../../ui/WholeList'
import { type QuoteDetails, quoteTotals, soldText } from '../Quote'
import { QuoteLineCard } from './QuoteLineCard'
import { buildDraft, newLine, type QuoteEditorLine, type QuoteForm, withOneMore } from './quoteForm'

/**
 * Shared by the sections and spread into them as one object. None of them keeps a copy of the
 * form, so a value shown is the one the caller holds.
 */
interface SectionProps {
  form: QuoteForm
  change: (edit: Partial<QuoteForm>) => void
  isLocked: boolean
}

interface QuoteFormBodyProps extends SectionProps {
  /**
   * Filled by the outer div here and read by the scanner hook in the lines section. It has to stay
   * on an element that encloses the whole form.
   */
  place: RefObject<HTMLDivElement | null>
  /**
   * Read just for the callout of a locked form. Without it the title falls back to the sale
   * wording and the callout has no text.
   */
  details?: QuoteDetails
  /**
   * Reached from inside the list of lines, as the `finish` of its form. The buttons that may also
   * save come in as `children`.
   */
  save: () => void
  /** The buttons under the totals. */
  children: ReactNode
}

export function QuoteFormBody({ place, details, save, children, ...section }: QuoteFormBodyProps) {
  // The callout tells three locked states apart: cancelled, a sale begun but not yet recorded
  // (`selling`), and the rest, whose text comes from `soldText`. The title has two wordings, so
  // `selling` shares that of a finished sale and differs in its text.
  return (
    <div
      ref={place}
      className={clsx(
        'mx-auto flex max-w-262 flex-col gap-4 p-3',
        // What was sold or given up is still read.
        section.isLocked && '**:data-field:[--disabled:var(--secondary)]',
      )}
    >
      {section.isLocked && (
        <OvCallout
          icon={Info}
          tone="info"
          title={
            details?.quote.status === 'cancelled'
              ? "Ce devis est annulé : il n'est plus modifiable."
              : "Ce devis a été transformé en vente : il n'est plus modifiable."
          }
          text={
            details?.quote.status === 'selling'
              ? "La vente n'est pas encore enregistrée : elle peut être reprise ici. Pour modifier le devis, marquez-le accepté."
              : details && soldText(details)
          }
        />
      )}
      <ClientSection {...section} />
      <LinesSection {...section} place={place} save={save} />
      <OvSectionCard className="@container flex flex-col gap-4">
        <div className="grid gap-4 @min-[600px]:grid-cols-2">
          <div className="flex flex-col gap-4">
            <AmountField
              label="Remise"
              whole
              disabled={section.isLocked}
              value={section.form.discount}
              onChange={discount => section.change({ discount })}
              data-testid="quote-discount"
            />
            <OvTextArea
              label="Notes (délai de livraison, conditions…)"
              disabled={section.isLocked}
              value={section.form.notes}
              onChange={notes => section.change({ notes })}
            />
          </div>
          <Totals form={section.form} />
        </div>
        <div className="flex flex-wrap justify-end gap-2.5">{children}</div>
      </OvSectionCard>
    </div>
  )
}

function ClientSection({ form, change, isLocked }: SectionProps) {
  // The id and the name move together. Typing a name clears the id, since the text may no longer
  // be that customer's, and picking a suggestion sets both. A null id with a name is thus a client
  // without a record.
  const { customerId, customerName, validUntil } = form
  // Fetches the record for its tax number alone. `enabled` keeps the query idle while the id is
  // null, which is what makes the cast to number hold. Until the record arrives, or when it has no
  // tax number, the field shows the plain registered label.
  const { data: customer } = useQuery({
    queryKey: [['customers'], 'record', customerId],
    queryFn: () => host.customers.find(customerId as number),
    enabled: customerId !== null,
  })
  // One start of day serves the three dates below, with offsets of -1, 365 and 30. It is taken
  // again at each render, so a form left open past midnight gets new bounds the next time it
  // draws.
  const today = startOfDay(new Date())
  return (
    <OvSectionCard className="@container flex flex-col gap-3.5">
      <OvSectionHeading icon={User} hue="officine" title="Client" />
      <div className="grid gap-4 @min-[600px]:grid-cols-[3fr_2fr]">
        <CustomerNameField
          label="Client"
          disabled={isLocked}
          value={customerName}
          customerId={customerId}
          onChange={customerName => change({ customerName, customerId: null })}
          onPick={({ id, name }) => change({ customerId: id, customerName: name })}
          known={customer?.taxId ? `Client enregistré · NCC ${customer.taxId}` : 'Client enregistré'}
          free="Nom libre (client sans fiche)"
          data-testid="quote-customer"
        />
        <DateField
          label="Valable jusqu'au"
          disabled={isLocked}
          value={validUntil}
          onChange={validUntil => change({ validUntil })}
          first={startOfDay(today, -1)}
          last={startOfDay(today, 365)}
          initial={startOfDay(today, 30)}
        />
      </div>
    </OvSectionCard>
  )
}

type LinesSectionProps = SectionProps & Pick<QuoteFormBodyProps, 'place' | 'save'>

function LinesSection({ form, change, isLocked, place, save }: LinesSectionProps) {
  const { lines } = form
  // Feeds both the suggestions and the scanner, so a code is looked up in the same list that the
  // search field offers.
  const products = useCatalogue(({ byName }) => byName)
  const search = useRef<HTMLInputElement>(null)
  // Lets the callbacks below keep one identity for the life of the section and still see current
  // values. The ref is rewritten at each render; without that, `edit` would go on working from the
  // lines of the first render.
  const latest = useRef({ lines, change })
  latest.current = { lines, change }
  // Changes to the lines go through here. The function given receives the lines of the last render
  // and must return a new array, leaving the old one as it was.
  const edit = useCallback((edited: (lines: QuoteEditorLine[]) => QuoteEditorLine[]) => {
    const { lines, change } = latest.current
    change({ lines: edited(lines) })
  }, [])
  // Replaces the one line with this key and keeps the other objects as they are. With 40 lines,
  // typing in one makes one new object, and the memoised cards of the other 39 need not draw
  // again.
  const changeLine = useCallback(
    (key: number, changes: Partial<QuoteEditorLine>) =>
      edit(lines => lines.map(line => (line.key === key ? { ...line, ...changes } : line))),
    [edit],
  )
  const remove = useCallback((key: number) => edit(lines => lines.filter(line => line.key !== key)), [edit])

  // Serves a picked suggestion and a scanned code alike. A product already in the quote gets its
  // line replaced, in the same position, by what `withOneMore` makes of it; another product goes
  // to the end as a new line.
  function addCatalogueProduct({ product, sellingPrice, taxRate }: ProductBundle) {
    // Matches on the product id, not on the description, which can be edited in the card. The line
    // found keeps its own price and tax rate, as the catalogue values go into a new line only.
    const known = lines.find(({ productId }) => productId === product.id)
    const line = { productId: product.id, description: product.name, unitPrice: sellingPrice, taxRate: taxRate?.rate }
    edit(lines => (known ? lines.with(lines.indexOf(known), withOneMore(known)) : [...lines, newLine(line)]))
  }
  // The lock is tested inside the callback because a hook must be called at every render. A scan
  // on a locked quote therefore does nothing.
  useHandScanner(place, code => {
    if (!isLocked) pickByCode(products, code, addCatalogueProduct)
  })

  // Submitting the form puts the focus back in the product search, ready for the next article. On
  // a locked quote that field is not drawn and its ref is null, hence the optional call.
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={List}
        hue="officine"
        title="Lignes du devis"
        trailing={lines.length > 0 && <OvCountBadge count={lines.length} tone="neutral" />}
      />
      {!isLocked && (
        <div className="flex flex-wrap gap-3">
          <ProductSuggestField
            products={products}
            detailOf={({ sellingPrice }) => formatUnitPrice(sellingPrice)}
            hint="Ajouter un article du catalogue"
            onPick={addCatalogueProduct}
            ref={search}
            className="min-w-70 flex-1"
            data-testid="quote-product-search"
          />
          <OvButton
            label="Ligne libre"
            icon={Plus}
            variant="secondary"
            action={() => edit(lines => [...lines, newLine()])}
            data-testid="quote-free-line"
          />
        </div>
      )}
      <Form submit={() => search.current?.focus()} finish={save}>
        {lines.length === 0 ? (
          <p className="rounded-card bg-fill p-5 text-center text-muted">
            Ajoutez des articles du catalogue ou des lignes libres (prestation, transport, pose…).
          </p>
        ) : (
          <WholeList items={lines}>
            {line => (
              <QuoteLineCard key={line.key} line={line} disabled={isLocked} change={changeLine} remove={remove} />
            )}
          </WholeList>
        )}
      </Form>
    </OvSectionCard>
  )
}

function Totals({ form }: { form: QuoteForm }) {
  // The form goes through `buildDraft` before it is summed, so no total is stored that could drift
  // from the fields. A discount of 0 leaves its row out, one of 500 shows as 500 with a minus
  // sign, and a tax of 0 reads as exempt instead of as a zero amount.
  const { subtotal, discountAmount, taxAmount, total } = quoteTotals(buildDraft(form))
  return (
    <div className="flex flex-col gap-1.5 tabular-nums">
      <TotalRow label="Total HT" value={formatMoney(subtotal)} />
      {discountAmount > 0 && <TotalRow label="Remise" value={`-${formatMoney(discountAmount)}`} />}
      <TotalRow label="TVA" value={taxAmount > 0 ? formatMoney(taxAmount) : 'Exonéré'} />
      <div className="mt-1.5 flex items-baseline gap-3 border-t border-card pt-3">
        <span className="flex-1 font-semibold text-strong">Total TTC</span>
        <OvMoneyText amount={total} size={32} align="right" />
      </div>
    </div>
  )
}

/**
 * Takes text that is already formatted, which lets the tax row show a word where the others show
 * money.
 */
const TotalRow = ({ label, value }: { label: string; value: string }) => (
  <div className="flex gap-3">
    <span className="flex-1 text-secondary">{label}</span>
    <span className="font-semibold">{value}</span>
  </div>
)
