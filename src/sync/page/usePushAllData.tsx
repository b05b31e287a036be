/*
 * Lets the user resend all local data after a confirmation, and reports on it. The host first
 * gives the record counts, then does the sending; meanwhile the text is made from those counts and
 * from what the sync state says is still waiting. The outcome is a short notice, with a dialog of
 * counts per table after a success that sent something.
 */
import { CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { formatCount } from '../../common/format'
import type { SyncedTable } from '../../data/db/ownTables'
import { host } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showDialog } from '../../ui/showDialog'
import { useWhileShown } from '../../ui/useWhileShown'
import type { RecordCounts } from '../host/SyncPayloads'
import type { SyncState } from '../SyncState'

/**
 * The lines of a sale need a label too: the progress can name their table, though the final result
 * leaves them out.
 */
const tableLabels: Record<SyncedTable, string> = {
  categories: 'catégories',
  products: 'produits',
  users: 'utilisateurs',
  cash_registers: 'sessions de caisse',
  sales: 'ventes',
  sale_items: 'lignes de vente',
  payments: 'paiements',
  inventory_movements: 'mouvements de stock',
}

/** Sends everything, and tells how far it has come and how it ended, unless the screen has been left meanwhile. */
export function usePushAllData({ resending }: SyncState) {
  // Undefined when nothing is running, an empty object while the counts are awaited, then the
  // counts.
  const [pushing, setPushing] = useState<{ counts?: RecordCounts }>()
  const whileShown = useWhileShown((tell: () => void) => tell())

  async function pushAllData() {
    // Declining leaves before any state is set, so no progress flashes up.
    if (!(await confirmPush())) return
    setPushing({})
    try {
      const counts = await host.sync.runInitialSync()
      // Stored before the sending starts, because the progress text needs the totals while records
      // go out.
      setPushing({ counts })
      // A sync can end badly without throwing: that is told by success and message, while a
      // rejected call ends up in the catch below.
      const { success, message } = await host.sync.syncAfterwards()
      whileShown(() => {
        if (success) showPushResult(counts)
        else showAppSnack(`❌ Erreur: ${message}`, { error: true, seconds: 5 })
      })
    } catch (error) {
      whileShown(() => showAppSnack(`❌ Erreur: ${(error as Error).message}`, { error: true }))
    } finally {
      // Runs after success, failure and exception alike, or the progress would stay on the screen.
      setPushing(undefined)
    }
  }

  return { pushAllData, progress: pushing && progressText(pushing.counts, resending) }
}

const confirmPush = () =>
  showConfirmDialog({
    title: 'Envoyer les données existantes',
    message:
      "Cette opération va envoyer TOUTES les données locales (produits, clients, ventes, etc.) vers le serveur.\n\nUtilisez cette option si :\n• C'est la première synchronisation\n• Vous avez des données créées avant l'activation de la sync\n\nCela peut prendre quelques minutes.",
    confirm: 'Démarrer',
  })

/**
 * What has been sent is the total less what still waits: with 120 products counted and 45 waiting,
 * it reads 75/120. Should more wait than were counted, say 12 against 10, it stays at 0/10 instead
 * of going negative.
 */
function progressText(counts: RecordCounts | undefined, resending: SyncState['resending']): string {
  if (!counts || !resending) return 'Préparation...'
  const { table, waiting } = resending
  return `${tableLabels[table]} : ${formatCount(Math.max(0, counts[table] - waiting))}/${formatCount(counts[table])}`
}

/** The lines of a sale go with it, and aren't counted. */
function showPushResult({ sale_items, ...counts }: RecordCounts): void {
  // With 2 products, 3 sales and 7 sale lines, the total is 5.
  const total = Object.values(counts).reduce((sum, count) => sum + count, 0)
  showAppSnack(`✅ ${formatCount(total)} enregistrements envoyés`, { seconds: 5 })
  if (total === 0) return
  showDialog(close => (
    <OvDialog
      title={
        <span className="flex items-center gap-3">
          <OvIconBadge icon={CircleCheck} hue="officine" tone="ok" size={36} />
          Synchronisation terminée
        </span>
      }
      width={360}
      onClose={close}
      actions={<OvButton label="OK" action={close} autofocus />}
    >
      <p className="font-semibold text-strong">Total: {formatCount(total)} enregistrements</p>
      <p className="mt-3">Détails:</p>
      <dl>
        {Object.entries(counts).map(([table, count]) => (
          <div key={table} className="flex justify-between py-0.5">
            <dt>{tableLabels[table as SyncedTable]}</dt>
            <dd className="font-semibold text-strong tabular-nums">{formatCount(count)}</dd>
          </div>
        ))}
      </dl>
    </OvDialog>
  ))
}
