/*
 * Lays out the figures of a session report in sections: sales, takings, cash in the drawer and,
 * when detailed, the single movements. All sections read the same report and calculate next to
 * nothing: totals are taken from it as they stand, and only the gap between counted and expected
 * cash is worked out here. Most optional lines appear just when their figure is above zero.
 */
import { ArrowLeftRight, Banknote, CreditCard, ShoppingBag } from 'lucide-react'
import { formatCount, formatMoney } from '../../common/format'
import { toneColorPair } from '../../ui/tokens'
import type { CashSessionReport } from '../CashSessionReport'
import { CashGapBanner } from './CashGapBanner'
import { MovementRow } from './MovementRow'
import { SummaryLine } from './SummaryLine'
import { SummarySection } from './SummarySection'

interface SessionSummaryPanelProps {
  report: CashSessionReport
  /** With each movement of cash. */
  detailed?: boolean
}

/**
 * The two columns depend on the width of the panel, not of the window: they need 720 px of
 * container, so in a dialog 460 or 500 wide the sections stay stacked.
 */
export function SessionSummaryPanel({ report, detailed }: SessionSummaryPanelProps) {
  return (
    <div className="@container">
      <div className="grid grid-cols-1 items-start gap-3 @min-[720px]:grid-cols-2">
        <div className="flex flex-col gap-3">
          <SalesSection report={report} />
          <TakingsSection report={report} />
        </div>
        <div className="flex flex-col gap-3">
          <DrawerSection report={report} />
          {detailed && report.movements.length > 0 && (
            <SummarySection icon={ArrowLeftRight} title="Entrées et sorties">
              {report.movements.map(movement => (
                <MovementRow key={movement.id} movement={movement} />
              ))}
            </SummarySection>
          )}
        </div>
      </div>
    </div>
  )
}

type SectionProps = Pick<SessionSummaryPanelProps, 'report'>

/**
 * Marks figures that brought in no money: cancelled sales and sales on credit.
 */
const warning = toneColorPair('warn')

function SalesSection({ report }: SectionProps) {
  // The discounts are labelled as part of the turnover, not as something still to be taken off it.
  // The cancelled sales carry their number in the label and their sum as the value.
  const { salesCount, salesTotal, discountTotal, cancelledCount, cancelledTotal } = report
  return (
    <SummarySection icon={ShoppingBag} title="Ventes">
      <SummaryLine label="Nombre de ventes" value={formatCount(salesCount)} />
      <SummaryLine label="Chiffre d'affaires" value={salesTotal} emphasised />
      {discountTotal > 0 && <SummaryLine label="dont remises" value={discountTotal} />}
      {cancelledCount > 0 && (
        <SummaryLine label={`Ventes annulées (${cancelledCount})`} value={cancelledTotal} color={warning} />
      )}
    </SummarySection>
  )
}

function TakingsSection({ report }: SectionProps) {
  // refundedOtherwise may be missing from a report and then counts as empty. Names serve as keys,
  // so each must be unique within its list; the same method may stand in both lists, because React
  // keeps the keys of two arrays apart.
  const { paymentsByMethod, refundedOtherwise = [], creditSold, creditCollectedOther } = report
  // With no payments a line says so, its empty text taking the place of an amount. Refunds and
  // credit can still follow it.
  return (
    <SummarySection icon={CreditCard} title="Encaissements">
      {paymentsByMethod.length === 0 && <SummaryLine label="Aucun encaissement" value="" />}
      {paymentsByMethod.map(({ name, amount }) => (
        <SummaryLine key={name} label={name} value={amount} />
      ))}
      {refundedOtherwise.map(({ name, amount }) => (
        <SummaryLine key={name} label={`− Remboursé par ${name}`} value={amount} />
      ))}
      {creditSold > 0 && <SummaryLine label="Vendu à crédit" value={creditSold} color={warning} />}
      {creditCollectedOther > 0 && (
        <SummaryLine label="Crédits encaissés (hors espèces)" value={creditCollectedOther} />
      )}
    </SummarySection>
  )
}

/**
 * Reads like a sum from the opening float down to the expected cash, with the direction written
 * into the labels. The total isn't added up here but comes as expectedCash, so a new kind of cash
 * flow needs a line here as well as its share in that figure.
 */
function DrawerSection({ report }: SectionProps) {
  // Two of these explain the cash sales and are no further addends: cashChange is already deducted
  // from them, and voucherChange is labelled as contained in them.
  const { register, cashSales, cashChange, voucherChange, creditCollectedCash, cashIn, cashOut } = report
  const { cancelledVoucherChange, refundCount, refundTotal, expectedCash } = report
  // The count and its gap appear once closingAmount is set. The test is against null, so a drawer
  // counted at 0 shows them too. The gap is counted minus expected: 48 000 against 50 000 gives −2
  // 000, a shortage.
  return (
    <SummarySection icon={Banknote} title="Espèces dans le tiroir">
      <SummaryLine label="Fond de caisse" value={register.openingAmount} />
      <SummaryLine
        label="+ Ventes en espèces"
        value={cashSales}
        detail={cashChange > 0 ? `monnaie rendue déduite (${formatMoney(cashChange)})` : undefined}
      />
      {voucherChange > 0 && (
        <SummaryLine
          label="dont monnaie rendue en Olvex"
          value={voucherChange}
          detail="restée dans le tiroir, due au réseau Olvex Monnaie"
        />
      )}
      {cancelledVoucherChange > 0 && (
        <SummaryLine
          label="+ Monnaie en Olvex de ventes annulées"
          value={cancelledVoucherChange}
          detail="les clients gardent leurs bons"
        />
      )}
      {creditCollectedCash > 0 && <SummaryLine label="+ Crédits encaissés" value={creditCollectedCash} />}
      {cashIn > 0 && <SummaryLine label="+ Entrées" value={cashIn} />}
      {cashOut > 0 && <SummaryLine label="− Sorties" value={cashOut} />}
      {refundTotal > 0 && <SummaryLine label={`− Remboursements (${refundCount})`} value={refundTotal} />}
      <hr className="my-1 border-card" />
      <SummaryLine label="Espèces attendues" value={expectedCash} emphasised />
      {register.closingAmount !== null && (
        <>
          <SummaryLine label="Espèces comptées" value={register.closingAmount} emphasised />
          <div className="mt-1.5">
            <CashGapBanner difference={register.closingAmount - expectedCash} />
          </div>
        </>
      )}
    </SummarySection>
  )
}
