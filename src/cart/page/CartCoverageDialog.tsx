/*
 * Lets the user choose which contracts insure a cart, type their voucher numbers and take articles
 * out, while showing what the patient is left to pay. The dialog works on its own copy of the
 * choices and has the share worked out again as they change; the cart changes only once the dialog
 * closes with options. The tiles and lines hold next to no state: they show what the dialog hands
 * down and report clicks and typing back to it. Two entry points share the dialog and differ in
 * whose contracts it shows and in how the answer is put into the cart.
 */
import clsx from 'clsx'
import { CircleMinus, CircleSlash, Plus, Shield, ShieldCheck } from 'lucide-react'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { productWithBarcode } from '../../catalog/page/useCatalogue'
import { totalOf } from '../../common/amounts'
import { formatMoney, formatQuantity } from '../../common/format'
import { toggled } from '../../common/toggled'
import type { CoverageOptions } from '../../customers/CoverageOptions'
import { type CoverageResult, coveredBy, patientShare } from '../../customers/CoverageResult'
import { InsurerKind, insurerDisplayName, insurerKindOf } from '../../customers/insurers'
import { contractLabel, isExpired, isUsable, isUsedUp, type PatientContract } from '../../customers/PatientContract'
import { showPatientInsuranceDialog } from '../../customers/page/PatientInsuranceFormDialog'
import { useCustomerContracts } from '../../customers/page/useCustomerContracts'
import { Form } from '../../ui/Form'
import { FormError } from '../../ui/FormError'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { showFault } from '../../ui/showFault'
import { showToast } from '../../ui/showToast'
import { type Cart, type CartLine, cartTotal, lineTotalWithTax, patientOf } from '../Cart'
import { insureByPayer, setCoverage, useCart } from './useCart'
import { useCoverage } from './useInsurerShare'

/** Asks how the sale is insured: by which contracts of its patient, under which vouchers, and but for what. */
export async function openCoverOptions(): Promise<void> {
  const options = await askCover(useCart.getState())
  // Closing without an answer changes nothing. Taking the insurance off is an answer too: options
  // without any voucher.
  if (options) setCoverage(options)
}

/** The same by the contracts of whoever pays: many a child has none of their own. */
export async function openPayersCover(): Promise<void> {
  // Only this copy of the cart loses its patient, so that the dialog reads the payer's contracts;
  // the cart itself stays as it is until there is an answer.
  const options = await askCover({ ...useCart.getState(), patient: undefined })
  if (options) insureByPayer(options)
}

const askCover = (cart: Cart) => showDialog<CoverageOptions>(close => <CartCoverageDialog cart={cart} close={close} />)

interface CartCoverageDialogProps {
  cart: Cart
  /** Without any contract the sale isn't insured. */
  close: (options?: CoverageOptions) => void
}

function CartCoverageDialog({ cart, close }: CartCoverageDialogProps) {
  const patient = patientOf(cart)
  const { data: contracts = [], error: unreadable } = useCustomerContracts(patient.id)
  // Undefined until something has been chosen, which lets contracts that load after the first
  // render still be ticked by default.
  const [chosen, setChosen] = useState(cart.coverage?.vouchers)
  // Holds product ids, not line numbers: two lines of the same product are taken out and put back
  // together.
  const [excluded, setExcluded] = useState(cart.coverage?.excluded ?? new Set<number>())
  // Stays false until the first attempt to apply, so nobody is told of a missing number before
  // having had the chance to type it.
  const [isChecked, setChecked] = useState(false)
  const place = useRef<HTMLDivElement>(null)
  const usable = contracts.filter(isUsable)
  // By default every usable contract is chosen, with null for a number not typed yet. If 4 and 9
  // are usable and 6 isn't, this gives 4 and 9, each with null.
  const vouchers = chosen ?? new Map(usable.map(({ insurance }) => [insurance.id, null]))
  const options = { vouchers, excluded }
  // The choices made so far replace the cart's own coverage, in a copy, so the amounts follow each
  // tick before anything is applied.
  const result = useCoverage({ ...cart, coverage: options })
  // A voucher in the map isn't enough: it may be for a contract that isn't in this patient's list,
  // or the list may not have loaded yet.
  const isInsured = contracts.some(({ insurance }) => vouchers.has(insurance.id))

  /** Without a number the contract is chosen all the same; `undefined` leaves it out. */
  function choose(id: number, voucher: string | null | undefined) {
    // A copy, since React notices a new state by its identity and `vouchers` may be the very map
    // that the cart holds.
    const next = new Map(vouchers)
    if (voucher === undefined) next.delete(id)
    else next.set(id, voucher)
    setChosen(next)
  }

  async function addContract() {
    // A patient's first contract is proposed as the main one, and any further one with priority 2,
    // which its tile shows as « complémentaire ».
    const priority = contracts.length === 0 ? 1 : 2
    const id = await showPatientInsuranceDialog({ customerId: patient.id!, priority })
    // No id means that the form was left without saving. Otherwise the new contract joins those
    // already ticked, defaults included, as `choose` starts from `vouchers`.
    if (id !== undefined) choose(id, null)
  }

  function apply() {
    // The form can also be submitted from within, where the button's missing action doesn't stop
    // it.
    if (!isInsured) return
    // The error texts have to be on the page before `showFault` looks through it; a plain state
    // change would render them only after this function is done.
    flushSync(() => setChecked(true))
    if (showFault(place.current)) return
    // A contract without a number stays in the map with an empty string, so it remains chosen; a
    // number typed with spaces around it loses them.
    const trimmed = [...vouchers].map(([id, voucher]) => [id, voucher?.trim() ?? ''] as const)
    close({ vouchers: new Map(trimmed), excluded })
  }

  return (
    <OvDialog
      title="Prise en charge"
      icon={<OvIconBadge icon={Shield} hue="teal" size={44} solid />}
      width={560}
      persistent
      onClose={close}
      actions={
        <>
          {cart.coverage && (
            <OvButton
              label="Retirer l'assurance"
              variant="dangerGhost"
              action={() => close({ vouchers: new Map(), excluded: new Set() })}
            />
          )}
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Appliquer" autofocus action={isInsured ? apply : undefined} data-testid="coverage-save" />
        </>
      }
    >
      {patient.name && <p className="-mt-3 pb-3 text-center body-13 text-muted">{patient.name}</p>}
      <div ref={place}>
        <Form submit={apply}>
          {contracts.map(contract => (
            <ContractTile
              key={contract.insurance.id}
              contract={contract}
              voucher={vouchers.get(contract.insurance.id)}
              isChecked={isChecked}
              choose={voucher => choose(contract.insurance.id, voucher)}
            />
          ))}
        </Form>
        <OvButton
          label="Ajouter une assurance"
          icon={Plus}
          variant="ghost"
          size="small"
          action={addContract}
          className="mt-2"
        />
      </div>
      <h3 className="pt-4 pb-1 overline-label">Articles</h3>
      {cart.items.map((line, index) => (
        <CoveredLine
          key={index}
          index={index}
          line={line}
          covered={coveredOfLine(result, index)}
          isExcluded={excluded.has(line.productId)}
          toggle={() => setExcluded(toggled(excluded, line.productId))}
        />
      ))}
      <Totals cart={cart} result={result} />
      <FormError text={unreadable?.message} />
    </OvDialog>
  )
}

interface ContractTileProps {
  contract: PatientContract
  /** `undefined`: not chosen. */
  voucher: string | null | undefined
  /** Says from then on that a number is missing. */
  isChecked: boolean
  choose: (voucher: string | null | undefined) => void
}

/**
 * The dialog owns the number and hands it down as `voucher`; each tick and each change of the text
 * goes back through `choose`.
 */
function ContractTile({ contract, voucher, isChecked, choose }: ContractTileProps) {
  const { insurance, insurer } = contract
  // Left out by mistake, it still has its number when it is chosen again.
  const [typed, setTyped] = useState(voucher ?? null)
  // Null is a chosen contract that has no number yet, so it must not be taken for one left out.
  const isChosen = voucher !== undefined
  // Spaces alone count as missing, as trimming would leave nothing of them.
  const isMissing = isChecked && insurer.requiresVoucher && !voucher?.trim()
  // Entries that don't apply are false or empty and are filtered out before joining, so no stray
  // separators are shown.
  const details = [
    insurance.memberNumber && `N° ${insurance.memberNumber}`,
    InsurerKind[insurerKindOf(insurer)],
    insurance.priority === 2 && 'complémentaire',
    isExpired(contract) && 'expirée',
    isUsedUp(contract) && 'plafond annuel atteint',
  ]
  /** The next box may be scanned while the cursor is here. */
  function type(number: string) {
    // Only text with eight digits in a row is looked up, and it is refused only if an article has
    // that barcode, so a long voucher number still gets through.
    const article = /\d{8}/.test(number) && productWithBarcode(number)
    // Returning before both calls below leaves the field with the number it had before the scan.
    if (article) return showToast('Code scanné ignoré', { detail: article.product.name, tone: 'warn' })
    setTyped(number)
    choose(number)
  }

  return (
    <div
      className={clsx('rounded-card border px-3 pt-1.5 pb-3', isChosen ? 'border-brand bg-brand-tint' : 'border-card')}
      data-testid={`coverage-contract-${insurance.id}`}
    >
      <OvCheckbox
        label={contractLabel(contract)}
        checked={isChosen}
        disabled={!isUsable(contract)}
        onChange={isChosen => choose(isChosen ? typed : undefined)}
        // A long name takes two lines, which the details stay below.
        className="font-semibold text-strong *:last:py-1 touch:*:last:py-2.5"
      />
      <p className="-mt-1 pl-8 body-12.5 wrap-anywhere text-muted touch:-mt-2.5">
        {details.filter(Boolean).join(' · ')}
      </p>
      {isChosen && (
        <OvTextField
          label={insurer.requiresVoucher ? 'Numéro de bon *' : 'Numéro de bon'}
          scannable
          value={voucher ?? ''}
          onChange={type}
          error={isMissing && `Saisissez le numéro de bon ${insurerDisplayName(insurer)}.`}
          className="mt-2.5"
          data-testid={`coverage-voucher-${insurance.id}`}
        />
      )}
    </div>
  )
}

interface CoveredLineProps {
  index: number
  line: CartLine
  /**
   * By all contracts together; 0 when none pays for the line.
   */
  covered: number
  isExcluded: boolean
  toggle: () => void
}

/** What is covered can be taken out, and put back. */
function CoveredLine({ index, line, covered, isExcluded, toggle }: CoveredLineProps) {
  // Coverage decides first, then whether the line was taken out. A line that is neither can't be
  // clicked, as there is nothing to take out or put back.
  const isCovered = covered > 0
  return (
    <button
      type="button"
      disabled={!isCovered && !isExcluded}
      aria-pressed={isExcluded}
      onClick={toggle}
      className="flex min-h-11 w-full items-center gap-3 rounded-control px-2 py-1.5 text-left enabled:hover:bg-wash"
      data-testid={`coverage-line-${index}`}
    >
      <Icon
        icon={isCovered ? ShieldCheck : isExcluded ? CircleMinus : CircleSlash}
        className={isCovered ? 'text-ok-ink' : 'text-muted'}
      />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 wrap-anywhere text-strong">
          {formatQuantity(line.quantity)} × {line.productName}
        </span>
        <span className={clsx('block body-12.5', isCovered ? 'text-ok-ink' : 'text-muted')}>
          {isCovered ? `−${formatMoney(covered)}` : isExcluded ? 'retiré' : 'non pris en charge'}
        </span>
      </span>
      <span className="shrink-0 tabular-nums">{formatMoney(lineTotalWithTax(line))}</span>
    </button>
  )
}

/**
 * A line can turn up under several contracts: 600 from one and 300 from another make 900. Without
 * a result it is 0.
 */
function coveredOfLine(result: CoverageResult | undefined, index: number): number {
  const items = result?.contracts.flatMap(({ items }) => items) ?? []
  return totalOf(items.filter(({ lineIndex }) => lineIndex === index))
}

/**
 * Without a result, there are no contract rows and the patient is shown the full total to pay.
 */
function Totals({ cart, result }: { cart: Cart; result?: CoverageResult }) {
  const total = cartTotal(cart)
  return (
    <div className="mt-3 flex flex-col gap-1.5 rounded-card bg-fill p-3 tabular-nums">
      <TotalRow label="Total" amount={formatMoney(total)} />
      {result?.contracts.map(covered => (
        <TotalRow
          key={covered.contract.patientInsuranceId}
          label={covered.contract.label + (covered.capped ? ' (plafond)' : '')}
          amount={`−${formatMoney(coveredBy(covered))}`}
          className="text-ok-ink"
        />
      ))}
      <TotalRow
        label="À payer par le patient"
        amount={formatMoney(result ? patientShare(result) : total)}
        className="border-t border-card pt-1.5 font-bold text-strong"
      />
    </div>
  )
}

/**
 * A long label wraps within its own space, while the amount keeps its width.
 */
const TotalRow = ({ label, amount, className }: { label: string; amount: string; className?: string }) => (
  <div className={clsx('flex justify-between gap-3', className)}>
    <span className="min-w-0 wrap-anywhere">{label}</span>
    <span className="shrink-0">{amount}</span>
  </div>
)
