/*
 * Brings together the insurers' summary and three tabs that follow a claim from sale to bill. The
 * selected tab is held here, so that the tab of pending claims can switch to the bills and the
 * header can offer a new insurer only beside the insurers.
 */
import { useQuery } from '@tanstack/react-query'
import { Plus, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvTabs } from '../../ui/OvTabs'
import { InsuranceSummaryPanel } from './InsuranceSummaryPanel'
import { InsurerBillsTab } from './InsurerBillsTab'
import { showInsurerFormDialog } from './InsurerFormDialog'
import { InsurersTab } from './InsurersTab'
import { insuranceTopics } from './insuranceTopics'
import { PendingCoveragesTab } from './PendingCoveragesTab'

/**
 * Each value is also compared by hand in the screen below, so a new tab needs both an entry here
 * and its own branch there.
 */
const tabs = [
  { value: 'pending', label: 'À facturer' },
  { value: 'bills', label: 'Bordereaux' },
  { value: 'insurers', label: 'Assureurs' },
]

/** What insurers owe, from the sale to the payment. */
export function InsuranceScreen() {
  // Only the selected tab is mounted, so whatever a tab keeps in its own state is lost on
  // switching away.
  const [tab, setTab] = useState('pending')
  // The topics stand first in the key, and "Actualiser" asks for the same topics to be read again.
  const summary = useQuery({ queryKey: [insuranceTopics, 'summary'], queryFn: () => host.insurerBills.summary() })
  return (
    <OvPageScaffold
      title="Assurances"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain(...insuranceTopics)} />
          {tab === 'insurers' && (
            <HeaderActionButton icon={Plus} label="Nouvel assureur" primary action={() => showInsurerFormDialog()} />
          )}
        </>
      }
    >
      <div className="mx-auto flex h-full max-w-256 flex-col px-3 pt-3">
        <InsuranceSummaryPanel summary={summary} />
        <OvTabs tabs={tabs} selected={tab} onChange={setTab} label="Assurances" className="mt-3 flex-1">
          <div className="h-full overflow-y-auto py-3">
            {tab === 'pending' && <PendingCoveragesTab showBills={() => setTab('bills')} />}
            {tab === 'bills' && <InsurerBillsTab />}
            {tab === 'insurers' && <InsurersTab />}
          </div>
        </OvTabs>
      </div>
    </OvPageScaffold>
  )
}
