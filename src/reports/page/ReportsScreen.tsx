/*
 * Holds the period that the sales report and both exports work on. The user's choice is kept as a
 * preset name or as fixed dates, and usePeriod turns it into a concrete period at each render. The
 * sales tab receives that period and sends a new choice back through applyPreset; the stock tab
 * takes no period. Exports pass the same period to the host, which produces the document.
 */
import { Download, FileSpreadsheet, FileText, RefreshCw } from 'lucide-react'
import { useMemo, useState } from 'react'
import { startOfDay } from '../../common/days'
import { host } from '../../link/page/host'
import { printPdfA4 } from '../../link/page/printPdfA4'
import { readAgain } from '../../link/page/queries'
import { shareFile } from '../../link/page/shareFile'
import { useWork } from '../../link/page/useWork'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMenu } from '../../ui/OvMenu'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { pickDateRange } from '../../ui/pickDateRange'
import { showAppSnack } from '../../ui/showAppSnack'
import { useClock } from '../../ui/useClock'
import { customPeriod, type DatedPreset, presetPeriod, type ReportPeriod, type ReportPreset } from '../reportPeriod'
import { SalesProfitTab } from './SalesProfitTab'
import { StockValueTab } from './StockValueTab'
import { SwipedTabs } from './SwipedTabs'

export function ReportsScreen() {
  // A preset is stored by name and not by its dates, so that it can be resolved again when the day
  // changes.
  const [chosen, setChosen] = useState<DatedPreset | ReportPeriod>('today')
  const period = usePeriod(chosen)
  const { busy, run } = useWork()

  // Only 'custom' opens the date picker, prefilled with the current period. When the picker
  // returns nothing, the previous choice stays.
  async function applyPreset(preset: ReportPreset) {
    const chosen = preset === 'custom' ? await pickPeriod(period) : preset
    if (chosen) setChosen(chosen)
  }
  // The failure is caught inside the work given to run, so it ends as a message on screen and not
  // as a rejected promise. It covers each step of an export, from the host's answer to the
  // sharing.
  const exportAs = (write: (period: ReportPeriod) => Promise<void>) =>
    run(() => write(period).catch(error => showAppSnack(`Export impossible : ${error.message}`, { error: true })))

  return (
    <OvPageScaffold
      title="Rapports"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('sales', 'catalogue')} />
          <OvMenu
            trigger={<HeaderActionButton icon={Download} label="Exporter" busy={busy} />}
            entries={[
              { label: 'PDF (imprimer ou enregistrer)', icon: FileText, action: () => exportAs(printReport) },
              { label: 'Excel (CSV)', icon: FileSpreadsheet, action: () => exportAs(saveCsv) },
            ]}
          />
        </>
      }
    >
      <SwipedTabs
        label="Rapport"
        tabs={{
          'Ventes et bénéfice': <SalesProfitTab period={period} applyPreset={applyPreset} />,
          'Valeur du stock': <StockValueTab />,
        }}
      />
    </OvPageScaffold>
  )
}

/** "Aujourd'hui" is another day after midnight. */
function usePeriod(chosen: DatedPreset | ReportPeriod): ReportPeriod {
  // A timestamp compares by value, whereas a new Date object would differ each time and defeat the
  // useMemo below. As it is the start of the day, it stays the same until midnight.
  const today = useClock(() => startOfDay(new Date()).getTime())
  // Fixed dates pass through untouched; only a preset depends on today.
  return useMemo(() => (typeof chosen === 'string' ? presetPeriod(chosen, new Date(today)) : chosen), [chosen, today])
}

async function pickPeriod({ from, to }: ReportPeriod): Promise<ReportPeriod | undefined> {
  const range = await pickDateRange({
    first: new Date(2020, 0, 1),
    last: new Date(),
    initial: { start: from, end: to },
  })
  return range && customPeriod(range.start, range.end)
}

async function printReport(period: ReportPeriod): Promise<void> {
  await printPdfA4(await host.reports.drawPdf(period))
}

/**
 * The host writes the file first and returns the id under which it can be fetched for sharing. The
 * message with the path comes last, so it appears only once shareFile has resolved.
 */
async function saveCsv(period: ReportPeriod): Promise<void> {
  const { path, name, id } = await host.reports.writeCsv(period)
  await shareFile(`/files/offered/${id}`, name, 'text/csv', { title: 'Export Korvalo' })
  showAppSnack(`Fichier Excel (CSV) enregistré : ${path}`, { seconds: 6 })
}
