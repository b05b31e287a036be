/*
 * Enters goods that have come in: from scratch, from an awaited order, or as the correction of an
 * earlier delivery. `ReceptionScreen` prepares the opening data, from the draft if there is one
 * and otherwise from the address, and hands it to `ReceptionBody`, which holds the form and the
 * lines. On each render the body builds a `Reception` from both, takes off what was paid before,
 * and gives the same result to the summary and to the saving hook. Once touched, the entry is also
 * passed on as a draft, which `reopen` turns back into lines with products.
 */
import { useQuery } from '@tanstack/react-query'
import { PackageCheck, PackageSearch, Truck } from 'lucide-react'
import { type ComponentProps, type RefObject, useCallback, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useLocation } from 'react-router'
import { type OpenDraft, useDraft, useDraftChanges } from '../../auth/page/useDraft'
import { findByCode } from '../../catalog/findByCode'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { pickByCode } from '../../catalog/page/ProductSuggestField'
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney, formatQuantity } from '../../common/format'
import { groupBy } from '../../common/groupBy'
import type { Supplier } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { useReadOnce } from '../../link/page/useReadOnce'
import { AmountSummaryLine } from '../../ui/AmountSummaryLine'
import { Form } from '../../ui/Form'
import { focusAnew } from '../../ui/focusAnew'
import { Icon } from '../../ui/Icon'
import { useIdParameter } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextField } from '../../ui/OvTextField'
import { toneColorPair } from '../../ui/tokens'
import { useForm } from '../../ui/useForm'
import { useHandScanner } from '../../ui/useHandScanner'
import { WholeList } from '../../ui/WholeList'
import {
  amountPaidNow,
  effectivePaymentMode,
  type Reception,
  type ReceptionPaymentMode,
  receptionTotal,
} from '../Reception'
import { isAwaited, remainingOf } from '../SupplierOrderWithItems'
import { askAwaitingOrder } from './askAwaitingOrder'
import { paidBefore, paidToAnother, withCredit, withoutPaidBefore } from './correctedPayment'
import { quantityFieldId, ReceptionLineCard } from './ReceptionLineCard'
import { ReceptionPaymentCard } from './ReceptionPaymentCard'
import { ReceptionProductSearch, useReceivableProducts } from './ReceptionProductSearch'
import { type ReceivedOrder, receivedOrder } from './receivedOrder'
import { type KeptLine, keptLine, lineWithOneMore, newLine, type ReceptionLineDraft, readLine } from './receptionLines'
import { SupplierField, useSuppliersToChoose } from './SupplierField'
import { type CorrectedReception, useReceptionSave } from './useReceptionSave'
import { useSupplierPaymentMethods } from './useSupplierPaymentMethods'

/** What a reception opens with. */
interface OpenedReception {
  order?: ReceivedOrder
  corrected?: CorrectedReception
  /**
   * Values that replace the defaults of the empty form.
   */
  form?: Partial<ReceptionForm>
  lines: ReceptionLineDraft[]
}

/** What outlasts a reload. */
interface EnteredReception {
  form: ReceptionForm
  /**
   * They carry a product id in place of the whole bundle, which `reopen` loads afresh.
   */
  lines: KeptLine[]
  order?: ReceivedOrder
  corrected?: CorrectedReception
}

/**
 * The products are read again, so a draft comes back with them as they are now. The form is left
 * out of the result because the body takes it from the draft itself.
 */
async function reopen({ order, corrected, lines }: EnteredReception): Promise<OpenedReception> {
  const byId = await productsById(lines, corrected !== undefined)
  const withProduct = ({ productId, ...line }: KeptLine) => {
    const bundle = byId.get(productId)
    // A line whose product is no longer found is dropped: `flatMap` adds nothing for an empty
    // array.
    return bundle ? [{ ...line, bundle }] : []
  }
  return { order, corrected, lines: lines.flatMap(withProduct) }
}

/** What has come before it was deleted stays in its delivery. */
async function productsById(lines: { productId: number }[], haveCome = false): Promise<Map<number, ProductBundle>> {
  const bundles = await host.catalogue.loadProductBundles(lines.map(({ productId }) => productId))
  // Works on a copy. With `haveCome` the deletion mark is cleared; without it the mark passes
  // through as loaded.
  const known = ({ product, ...bundle }: ProductBundle) => ({
    ...bundle,
    product: { ...product, isDeleted: product.isDeleted && !haveCome },
  })
  return new Map(bundles.map(bundle => [bundle.product.id, known(bundle)]))
}

/** With all that was entered. */
async function prefillFromReception(id: number): Promise<OpenedReception> {
  // `previousCosts` runs parallel to the lines and is read by index below, so the lines must keep
  // their order. `known` gathers what remains, the order's id among it.
  const { reception, previousCosts, ...known } = await host.receptionCorrections.entered(id)
  const { lines, partPaid, paymentMethodId, cashRegisterId, payment, ...form } = reception
  const byId = await productsById(lines, true)
  // Unlike a new reception, a correction keeps its order even if nothing more is awaited from it.
  const order = known.orderId === undefined ? null : await host.supplierOrders.loadOrder(known.orderId)
  // `corrected` holds the delivery as first entered, to compare and settle against, while `form`
  // and `lines` are the editable copy. On credit nothing was handed over, so `handedOver` is
  // undefined and the till switch starts on; otherwise the switch is on just when a register was
  // recorded. A part payment of 0 opens as an empty field. In the lines, the entered price and lot
  // details are spread after `newLine`, so they win over its proposals.
  return {
    order: order ? receivedOrder(order) : undefined,
    corrected: {
      ...known,
      goods: lines,
      total: receptionTotal(lines),
      handedOver: payment === 'credit' ? undefined : partPaid,
      supplierId: reception.supplierId,
      paid: { methodId: paymentMethodId, cashRegisterId },
    },
    form: {
      ...form,
      payment,
      partPaid: partPaid > 0 ? amountFieldText(partPaid) : '',
      methodId: paymentMethodId ?? undefined,
      fromTill: payment === 'credit' || cashRegisterId !== null,
    },
    lines: lines.map(({ productId, quantity, unitCost, ...lot }, index) => ({
      ...newLine(byId.get(productId)!, previousCosts[index]!, quantity),
      unitCost: amountFieldText(unitCost ?? 0),
      ...lot,
      isEntered: true,
    })),
  }
}

/** With what is still to come of an order; without it when nothing is awaited. */
async function prefillFromOrder(orderId?: number): Promise<OpenedReception> {
  const loaded = orderId === undefined ? null : await host.supplierOrders.loadOrder(orderId)
  // Without an order, or with one that is unknown or no longer awaited, the reception opens empty
  // and names no order.
  if (!loaded || !isAwaited(loaded.order)) return { lines: [] }
  // Items with nothing left to come are skipped, so a half-delivered order proposes just the
  // missing goods.
  const awaited = loaded.items.filter(item => remainingOf(item) > 0)
  const ids = awaited.map(({ productId }) => productId)
  // The two reads don't depend on each other and run together.
  const [costs, byId] = await Promise.all([host.purchases.costs(ids), productsById(awaited)])
  const lines = awaited.flatMap(item => {
    const bundle = byId.get(item.productId)
    if (!bundle) return []
    const cost = costs.get(item.productId) ?? 0
    // The order's price goes before the known cost, unless it is 0. With a cost of 350, an order
    // price of 400 gives 400 and an order price of 0 gives 350.
    const line = newLine(bundle, cost, remainingOf(item), item.unitCost > 0 ? item.unitCost : cost)
    return { ...line, isOrdered: true }
  })
  return { order: receivedOrder(loaded), lines }
}

/**
 * Goods that have come: `?supplier=` says from whom, `?order=` what they were ordered with, `?correct=` which delivery
 * was entered wrongly.
 */
export function ReceptionScreen() {
  const orderId = useIdParameter('order')
  const correctedId = useIdParameter('correct')
  const { pathname, search } = useLocation()
  // The draft goes by the whole address, parameters included, so that the entry for one order
  // isn't taken for that of another.
  const draft = useDraft<EnteredReception>(pathname + search)
  // An order that has been received meanwhile would leave its lines here, on their own.
  const opening = useReadOnce({
    queryKey: [[], 'reception', draft.id],
    queryFn: async () => {
      const fill = () => (correctedId === undefined ? prefillFromOrder(orderId) : prefillFromReception(correctedId))
      // What was entered wins over what the address would prefill. The promise isn't awaited here,
      // so this read is already under way while the next line asks for the costs.
      const reception = draft.entered ? reopen(draft.entered) : fill()
      return { costs: await host.purchases.costs(), ...(await reception) }
    },
  })
  // Undefined until the order is changed on this screen, then an object, even when the order was
  // taken away. Spread over the opening data, `{ order: undefined }` erases the order that was
  // opened with, whereas undefined itself changes nothing.
  const [chosen, setChosen] = useState<Pick<OpenedReception, 'order'>>()
  const orderRoute = orderId === undefined ? '/purchases' : `/purchases/orders/${orderId}`
  // A correction leads back to its purchase, a delivery to its order, and anything else to the
  // list.
  const backRoute = correctedId === undefined ? orderRoute : `/purchases/${correctedId}`
  return (
    <OvPageScaffold title={titleOf({ ...opening.data, ...chosen })} backRoute={backRoute}>
      <OvLoaded query={opening} failure="Impossible de préparer la réception">
        {opening => (
          <ReceptionBody
            {...{ ...opening, ...chosen, draft }}
            hasOtherOrder={chosen !== undefined}
            setOrder={order => setChosen({ order })}
          />
        )}
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * A correction may have an order too; its own reference then goes first.
 */
function titleOf({ order, corrected }: Partial<OpenedReception> = {}): string {
  if (corrected) return `Correction de ${corrected.reference}`
  return order ? `Réception de ${order.reference}` : 'Nouvelle réception'
}

const emptyForm = {
  supplierId: null as number | null,
  invoiceNumber: '',
  notes: '',
  /** Until it is chosen, the supplier is owed the goods. */
  payment: 'credit' as ReceptionPaymentMode,
  partPaid: '',
  /** The usual one until another is chosen. */
  methodId: undefined as number | undefined,
  paymentReference: '',
  fromTill: true,
  updateCostPrice: true,
}
/**
 * Derived from the defaults, so a new field has to get its starting value there. The casts widen
 * fields that would otherwise be typed by that one value, such as null, or as a plain string.
 */
export type ReceptionForm = typeof emptyForm

interface ReceptionBodyProps extends OpenedReception {
  /** What each product has cost until now: a line that waited for that would miss what is typed next. */
  costs: Map<number, number>
  draft: OpenDraft<EnteredReception>
  /**
   * Changing the order is enough to make the entry worth keeping as a draft.
   */
  hasOtherOrder: boolean
  /**
   * Called with undefined, it detaches the reception from its order.
   */
  setOrder: (order?: ReceivedOrder) => void
}

function ReceptionBody({ costs: initialData, draft, order, hasOtherOrder, setOrder, ...opened }: ReceptionBodyProps) {
  const { corrected, lines: initialLines } = opened
  const proposedSupplier = useIdParameter('supplier') ?? null
  // Later spreads win: the defaults, then the supplier, then the values of a corrected reception,
  // then the draft. The supplier of the order goes before the one proposed in the address.
  const { form, change, field } = useForm<ReceptionForm>({
    ...emptyForm,
    supplierId: order?.supplierId ?? proposedSupplier,
    ...opened.form,
    ...draft.entered?.form,
  })
  // The form of the first render, kept so that a correction can tell by identity whether anything
  // was edited.
  const [initialForm] = useState(form)
  const place = useRef<HTMLDivElement>(null)
  // Submitting the lines' form brings the cursor back here, ready for the next article.
  const search = useRef<HTMLInputElement>(null)
  const lines = useReceptionLines(initialLines)
  const { data: costs } = useQuery({
    queryKey: [['purchases', 'catalogue'], 'costs'],
    queryFn: () => host.purchases.costs(),
    initialData,
    // An article that is created on another page meanwhile comes back with its price.
    gcTime: Number.POSITIVE_INFINITY,
  })
  const products = useReceivableProducts()

  // Returns the line as it is after adding, which the cursor and the scanner's message both need.
  // A product without a known cost starts at 0.
  const add = (bundle: ProductBundle) => lines.addProduct(bundle, costs.get(bundle.product.id) ?? 0)
  // The quantity field can be found at once because `addProduct` draws the line before it returns.
  const addByHand = (bundle: ProductBundle) => focusQuantity(add(bundle))
  /** With the quantity that its line has then. */
  async function addScannedCode(code: string) {
    // An unknown code adds nothing and returns undefined. The cursor stays where it is, unlike
    // after a pick by hand.
    const bundle = findByCode(products, code)
    return bundle && `${bundle.product.name} : ${formatQuantity(readLine(add(bundle)).quantity)}`
  }
  const note = useRef<HTMLInputElement>(null)
  useHandScanner(place, code => {
    // The number of the paper that lies beside the goods.
    const isNote = document.activeElement === note.current && !findByCode(products, code)
    // Two conditions must hold: the cursor is in the invoice field and no product has this code. A
    // product's barcode read there is still added to the goods.
    if (isNote) change({ invoiceNumber: code })
    else pickByCode(products, code, addByHand)
  })

  const suppliers = useSuppliersToChoose(form.supplierId)
  // An id that isn't among the suppliers to choose from counts as no supplier, although the form
  // keeps it.
  const supplierId = suppliers.find(({ id }) => id === form.supplierId)?.id ?? null
  const methods = useSupplierPaymentMethods(corrected?.paid)
  // Not written back into the form, so an untouched choice keeps following the usual method.
  const methodId = form.methodId ?? methods.usual ?? null
  // Built anew on each render from the form, the lines and the methods. The part payment is
  // rounded to a whole amount: 1250.6 becomes 1251. With the till switch off, no register is
  // named.
  const reception: Reception = {
    supplierId,
    invoiceNumber: form.invoiceNumber,
    notes: form.notes,
    lines: lines.all.map(readLine),
    payment: form.payment,
    partPaid: Math.round(readAmountField(form.partPaid)),
    paymentMethodId: methodId,
    paymentReference: form.paymentReference,
    cashRegisterId: form.fromTill ? methods.tillFor(methodId) : null,
    updateCostPrice: form.updateCostPrice,
  }
  // For a new reception, choosing a supplier or a payment mode alone doesn't count as written; an
  // invoice number or a note does. For a correction, any changed form counts.
  const isWritten = corrected ? form !== initialForm : form.invoiceNumber !== '' || form.notes !== ''
  // The lines are compared by identity: their state starts as this very array, and each edit puts
  // another in its place.
  const isTouched = draft.entered || lines.all !== initialLines || isWritten || hasOtherOrder
  // One product may stand on several lines, so they are grouped for the cards below.
  const byArticle = groupBy(lines.all, ({ bundle }) => bundle.product.id)
  // Keeps the same array while just the form changes.
  const keptLines = useMemo(() => lines.all.map(keptLine), [lines.all])
  const { recording } = draft
  // A negative balance is money the supplier holds for the pharmacy's account: -500 gives a credit
  // of 500, while 800, a debt, gives 0. Without a supplier it is 0.
  const credit = Math.max(0, -(suppliers.find(({ id }) => id === supplierId)?.balance ?? 0))
  // The order of these steps matters: what was paid before is worked out from the full reception
  // and then taken off it. A correction goes through `withCredit` as well. From here on `received`
  // is what is shown in the summary and saved, while the payment card still takes its mode from
  // `reception`.
  const before = paidBefore(reception, credit, corrected)
  const entered = withoutPaidBefore(reception, before.amount)
  const received = corrected ? withCredit(entered) : entered
  const { busy, save } = useReceptionSave(received, lines.all, {
    order,
    setOrder,
    corrected,
    recording,
    hasSuppliers: suppliers.length > 0,
  })
  async function chooseOrder() {
    const chosen = await askAwaitingOrder(reception, order, { isInDoubt: true, cameAt: corrected?.cameAt })
    // Three answers: undefined leaves the order as it is, null detaches it, and an order takes its
    // place.
    if (chosen !== undefined) setOrder(chosen ?? undefined)
  }
  // An untouched reception passes false instead of an entry, so merely opening the page hands over
  // nothing to keep.
  useDraftChanges(draft, isTouched && { form, lines: keptLines, order, corrected }, busy)

  return (
    <div ref={place} className="mx-auto flex max-w-250 flex-col gap-4 p-3 pb-6">
      <ReceptionSupplierCard {...{ supplierId, suppliers, change, field, note, order, chooseOrder }} />

      <OvSectionCard className="flex flex-col gap-3.5">
        <OvSectionHeading
          icon={PackageCheck}
          hue="sky"
          title="Articles reçus"
          trailing={lines.all.length > 0 && <OvCountBadge count={lines.all.length} tone="neutral" />}
        />
        <ReceptionProductSearch costs={costs} add={addByHand} addScannedCode={addScannedCode} ref={search} />
        <Form submit={() => search.current?.focus()} finish={save}>
          {lines.all.length === 0 ? (
            <div className="flex flex-col items-center gap-2 rounded-card border border-card border-dashed p-6 text-muted">
              <Icon icon={PackageSearch} size={28} />
              Recherchez ou scannez les articles reçus.
            </div>
          ) : (
            <WholeList items={lines.all}>
              {line => {
                // Cannot be missing, since the groups were built from this same list.
                const same = byArticle.get(line.bundle.product.id)!
                // With lines A, B and C of one product, each card gets A and B as `others`, and C
                // alone may show the average. A product on a single line has no `others`. A
                // correction shows no average at all.
                return (
                  <ReceptionLineCard
                    key={line.key}
                    line={line}
                    others={same.length > 1 ? same.slice(0, -1) : undefined}
                    showsAverage={form.updateCostPrice && !corrected && same.at(-1) === line}
                    change={lines.change}
                    remove={lines.remove}
                  />
                )
              }}
            </WholeList>
          )}
        </Form>
      </OvSectionCard>

      <ReceptionPaymentCard
        form={form}
        change={change}
        field={field}
        hasSupplier={supplierId !== null}
        mode={effectivePaymentMode(reception)}
        methods={methods}
        methodId={methodId}
      />
      <ReceptionSummary
        reception={received}
        isCorrection={corrected !== undefined}
        paidBefore={before}
        note={corrected && paidToAnother(reception, suppliers, corrected)}
        busy={busy}
        save={save}
      />
    </div>
  )
}

/**
 * Typed after the payment card, so both cards edit the same form through the same two functions.
 */
type ReceptionSupplierCardProps = Pick<ComponentProps<typeof ReceptionPaymentCard>, 'change' | 'field'> & {
  supplierId: number | null
  suppliers: Supplier[]
  note: RefObject<HTMLInputElement | null>
  /**
   * Without one, the row that names the order and offers to change it isn't drawn.
   */
  order?: ReceivedOrder
  chooseOrder: () => void
}

function ReceptionSupplierCard(props: ReceptionSupplierCardProps) {
  const { supplierId, suppliers, change, field, note, order, chooseOrder } = props
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Truck} hue="sky" title="Fournisseur" />
      <div className="flex flex-col gap-4 min-[800px]:flex-row">
        <div className="flex min-w-0 min-[800px]:w-3/5">
          <SupplierField
            label="Fournisseur"
            value={supplierId}
            options={[
              { value: null, label: 'Sans fournisseur (achat comptant)' },
              ...suppliers.map(({ id, name, balance }) => ({
                value: id,
                label: name + accountText(balance),
              })),
            ]}
            onChange={supplierId => change({ supplierId })}
            data-testid="purchase-supplier"
          />
        </div>
        <OvTextField
          label="N° de facture ou de bon de livraison"
          ref={note}
          className="min-[800px]:w-2/5"
          {...field('invoiceNumber')}
        />
      </div>
      {order && (
        <div className="flex items-center gap-2 body-13">
          <span className="text-muted">Livraison de la commande</span>
          <span className="font-semibold">{order.reference}</span>
          <OvButton label="Changer" variant="ghost" size="small" action={chooseOrder} data-testid="reception-order" />
        </div>
      )}
    </OvSectionCard>
  )
}

/**
 * Above zero the supplier is owed money, below zero there is a credit. Thus 1500 reads as "doit"
 * and -1500 as "avoir", both with the amount 1500; a balance of 0 adds nothing to the name.
 */
function accountText(balance: number): string {
  if (balance === 0) return ''
  return balance > 0 ? `  (doit ${formatMoney(balance)})` : `  (avoir ${formatMoney(-balance)})`
}

/**
 * Finds the field by the id derived from the line's key, so the line must already be in the page.
 */
function focusQuantity({ key }: ReceptionLineDraft): void {
  focusAnew(document.getElementById(quantityFieldId(key)))
}

function useReceptionLines(initial: ReceptionLineDraft[]) {
  const [all, setAll] = useState(initial)
  /** For the camera's page, which keeps the functions that it was opened with. */
  const latest = useRef(all)
  // Every change of the lines passes through here. The ref moves first and the state is set to the
  // same array, so two edits before the next render build on each other instead of the second
  // undoing the first.
  const edit = useCallback((edited: (lines: ReceptionLineDraft[]) => ReceptionLineDraft[]) => {
    latest.current = edited(latest.current)
    setAll(latest.current)
  }, [])
  // A key that is no longer there leaves the lines' contents as they are.
  const change = useCallback(
    (key: number, changes: Partial<ReceptionLineDraft>) =>
      edit(lines => lines.map(line => (line.key === key ? { ...line, ...changes } : line))),
    [edit],
  )
  const remove = useCallback((key: number) => edit(lines => lines.filter(line => line.key !== key)), [edit])

  /** Its line is drawn at once, so that it can take the cursor. */
  function addProduct(bundle: ProductBundle, cost: number): ReceptionLineDraft {
    // Must be read before the line is inserted, or the product would be found already.
    const isFirst = !latest.current.some(line => line.bundle.product.id === bundle.product.id)
    const line = lineWithOneMore(latest.current, bundle, cost)
    const place = latest.current.findIndex(({ key }) => key === line.key)
    // A line that isn't in the list yet has place -1 and is appended. The test is needed because
    // `with(-1, …)` would overwrite the last line.
    flushSync(() => edit(lines => (place < 0 ? [...lines, line] : lines.with(place, line))))
    // Not awaited: the line can be used at once and the price follows. Further pieces of the same
    // product ask for no price again.
    if (isFirst) proposeLastPrice(line)
    return line
  }

  /** The bill names what was last paid, rather than the average cost. What has been typed meanwhile stays. */
  async function proposeLastPrice({ key, bundle, unitCost: proposed }: ReceptionLineDraft) {
    // A failed request counts as 0, which means no proposal, so adding goods doesn't depend on it.
    const price = await host.purchases.lastPrice(bundle.product.id).catch(() => 0)
    // Replaces the price just while it is still the one proposed. If 350 was proposed and 400 has
    // been typed before the answer, 400 stays. A line removed meanwhile is not found and fails the
    // same test.
    if (price > 0 && latest.current.find(line => line.key === key)?.unitCost === proposed)
      change(key, { unitCost: amountFieldText(price) })
  }
  return { all, change, remove, addProduct }
}

interface ReceptionSummaryProps {
  reception: Reception
  isCorrection: boolean
  /**
   * Drawn as a line of its own when the amount is above 0.
   */
  paidBefore: { label: string; amount: number }
  note?: string
  busy: boolean
  save: () => void
}

function ReceptionSummary({ reception, isCorrection, paidBefore, note, busy, save }: ReceptionSummaryProps) {
  const total = receptionTotal(reception.lines)
  const paid = amountPaidNow(reception)
  // With a total of 10000, 4000 paid now and 1000 before, 5000 remains due. At 0 or below, the
  // line is not drawn.
  const due = total - paid - paidBefore.amount
  return (
    <div className="rounded-card border border-brand bg-surface p-5">
      <AmountSummaryLine
        label={`${reception.lines.length} article(s)  ·  Total de la réception`}
        amount={total}
        emphasised
      />
      <AmountSummaryLine label={isCorrection ? 'Payé à la réception' : 'Payé maintenant'} amount={paid} />
      {paidBefore.amount > 0 && <AmountSummaryLine {...paidBefore} />}
      {due > 0 && <AmountSummaryLine label="Reste dû au fournisseur" amount={due} color={toneColorPair('warn')} />}
      {note && (
        <p className="mt-1 body-13 font-semibold" style={{ color: toneColorPair('warn') }}>
          {note}
        </p>
      )}
      <OvButton
        label={isCorrection ? 'Enregistrer la correction' : 'Valider la réception et entrer en stock'}
        size="large"
        expand
        busy={busy}
        shortcut="Ctrl+Entrée"
        action={save}
        className="mt-3"
        data-testid="purchase-save"
      />
    </div>
  )
}
