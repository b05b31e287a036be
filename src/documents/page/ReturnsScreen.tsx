/*
 * Shows the recent customer returns under three figures for the month, and opens a dialog with the
 * details when a row is pressed. List and figures come from two separate host queries, so either
 * can appear before the other. A row hands the entry it already holds to the dialog, which
 * therefore requests nothing itself. A new return starts in the header, where a fresh recording,
 * the permission and the search for the sale follow one another.
 */
import { useQuery } from '@tanstack/react-query'
import { HandCoins, Plus, ReceiptText, RefreshCw, RotateCcw, Undo2 } from 'lucide-react'
import { formatCount, formatDateTime, formatMoney, formatQuantity, relativeDayLabel } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { useIsTouch } from '../../settings/page/appearance'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvDialog } from '../../ui/OvDialog'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvStatCard } from '../../ui/OvStatCard'
import { showDialog } from '../../ui/showDialog'
import type { ReturnEntry } from '../host/ReturnRepository'
import { mayRecordReturn, startNextReturn } from './returnRecording'
import { searchReturnedSale } from './searchReturnedSale'

export function ReturnsScreen() {
  // The key names 'customers' as well, since the rows show a customer's name. Its last part,
  // 'recent', must differ from the one in MonthFigures: queries with an equal key share one cache
  // entry.
  const returns = useQuery({
    queryKey: [['returns', 'customers'], 'recent'],
    queryFn: () => host.returns.listRecentReturns(),
  })
  return (
    <OvPageScaffold
      title="Retours & Remboursements"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('returns')} />
          <HeaderActionButton icon={Plus} label="Nouveau retour" primary action={newReturn} data-testid="return-new" />
        </>
      }
    >
      <div className="flex h-full flex-col gap-3 p-3">
        <MonthFigures />
        <div className="min-h-0 flex-1">
          <OvLoaded query={returns} failure="Impossible de charger les retours">
            {returns =>
              returns.length > 0 ? (
                <OvSectionCard spacing={0} className="overflow-hidden">
                  {returns.map(entry => (
                    <ReturnCard key={entry.return.id} entry={entry} />
                  ))}
                </OvSectionCard>
              ) : (
                <OvEmptyState pattern="corner" title="Aucun retour" text="Les retours effectués apparaîtront ici" />
              )
            }
          </OvLoaded>
        </div>
      </div>
    </OvPageScaffold>
  )
}

/**
 * Until the summary is there, the count is a no-break space, so its line keeps its height, and the
 * amounts are passed on as undefined. The test is on the summary and not on the count, so a month
 * without returns still shows its 0.
 */
function MonthFigures() {
  const { data } = useQuery({ queryKey: [['returns'], 'month'], queryFn: () => host.returns.monthSummary() })
  // Has to agree with the figure-24 and touch:figure-22 classes of the count below, or the three
  // cards show figures of different sizes.
  const size = useIsTouch() ? 22 : 24
  return (
    <div className="@container shrink-0">
      <div className="grid gap-3 @min-[720px]:grid-cols-3">
        <OvStatCard
          icon={RotateCcw}
          hue="officine"
          label="Retours ce mois"
          value={<span className="figure-24 touch:figure-22">{data ? formatCount(data.count) : '\u00a0'}</span>}
        />
        <OvStatCard
          icon={HandCoins}
          hue="indigo"
          label="Remboursés"
          value={<OvMoneyText amount={data?.refunded} size={size} />}
        />
        <OvStatCard
          icon={ReceiptText}
          hue="rose"
          label="En avoir"
          value={<OvMoneyText amount={data?.credited} size={size} />}
        />
      </div>
    </div>
  )
}

function ReturnCard({ entry }: { entry: ReturnEntry }) {
  const { reference, type, total, createdAt } = entry.return
  // Whatever isn't 'credit' gets the icon, colour and label of a refund, so a further type would
  // show as one too until it is given a case here.
  const isCredit = type === 'credit'
  // Counts the lines of the return, not the pieces: three boxes of one product are one article
  // here. The dialog shows the quantities.
  const sold = `Vente: ${entry.saleReference ?? 'N/A'} • ${entry.items.length} article(s)`
  // Without a customer name, the filter leaves just the sale in the detail, with no empty second
  // line.
  return (
    <OvListRow
      leading={<OvIconBadge icon={isCredit ? ReceiptText : Undo2} hue={isCredit ? 'rose' : 'officine'} size={40} />}
      title={reference}
      detail={[sold, entry.customerName].filter(Boolean).join('\n')}
      trailing={
        <>
          <OvMoneyText amount={total} size={16} />
          <OvChip label={isCredit ? 'Avoir' : 'Remboursé'} tone={isCredit ? 'info' : 'ok'} />
          <span className="body-12 text-muted">{relativeDayLabel(createdAt)}</span>
        </>
      }
      action={() => showDialog(close => <ReturnDetailDialog entry={entry} close={() => close()} />)}
    />
  )
}

/**
 * The entry for credit is there so that the dialog can look up that method too. Being undefined,
 * it is filtered out of the text.
 */
const refundLabel = { cash: 'Espèces', original: 'Même moyen de paiement', credit: undefined }

function ReturnDetailDialog({ entry, close }: { entry: ReturnEntry; close: () => void }) {
  const { reference, createdAt, type, refundMethod, total, reason, notes } = entry.return
  // Parts that are missing stay in the array as empty values and are dropped where the line is
  // joined, so no separator is left standing alone.
  const facts = [formatDateTime(createdAt), entry.saleReference && `vente ${entry.saleReference}`, entry.customerName]
  // Cash gives "Remboursé · Espèces"; without a method, "Remboursé" stands alone. Shown just for
  // returns that aren't a credit.
  const paidBack = ['Remboursé', refundMethod && refundLabel[refundMethod]].filter(Boolean).join(' · ')
  return (
    <OvDialog
      title={`Retour ${reference}`}
      icon={<OvIconBadge icon={Undo2} hue="officine" size={36} />}
      width={460}
      onClose={close}
      actions={<OvButton label="Fermer" variant="ghost" action={close} />}
    >
      <p className="body-13 text-muted">{facts.filter(Boolean).join(' · ')}</p>
      <div className="my-3 flex flex-col gap-1.5 border-b border-card pb-3">
        {entry.items.map(item => (
          <div key={item.id} className="flex gap-3">
            <span className="flex-1">
              {formatQuantity(item.quantity)} × {item.productName}
              {!item.restockItem && ' (non remis en stock)'}
            </span>
            <span className="tabular-nums">{formatMoney(item.total)}</span>
          </div>
        ))}
      </div>
      <div className="flex items-baseline gap-3">
        <span className="flex-1 font-bold text-strong">{type === 'credit' ? 'Avoir au client' : paidBack}</span>
        <OvMoneyText amount={total} size={18} />
      </div>
      {reason && <p className="mt-3 text-muted">Motif : {reason}</p>}
      {notes && <p className="mt-3 whitespace-pre-line text-muted">{notes}</p>}
    </OvDialog>
  )
}

/**
 * The new recording must come first: an approval is tied to its key, and mayRecordReturn takes the
 * current recording at the moment it is called. The other way round, what a manager agreed to for
 * an abandoned return would count for this one. A refusal ends here, before any sale is asked for.
 */
async function newReturn(): Promise<void> {
  startNextReturn()
  if (await mayRecordReturn()) await searchReturnedSale()
}
