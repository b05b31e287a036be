/*
 * The fields for a Windows printer, which is picked from the installed ones or typed as the path
 * of a shared one. The list is fetched when the fields appear and again on request, and each
 * answer may propose a printer for the field. The test button prints with what the form holds at
 * that moment, so nothing needs saving first. Fetching and printing have separate busy states.
 */
import { ChevronDown, Printer, ReceiptText, RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { OvButton } from '../../ui/OvButton'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMenu } from '../../ui/OvMenu'
import { OvTextField } from '../../ui/OvTextField'
import { showAppSnack } from '../../ui/showAppSnack'
import { useWhileShown } from '../../ui/useWhileShown'
import type { PrintResult } from '../PrinterLink'
import { windowsTestPrinter } from '../printerForm'
import type { FormFields } from './PrinterFormDialog'
import { SearchButton } from './SearchButton'

const sharedPath = '\\\\NomDuPC\\NomDuPartage'

/** A printer that hangs on this PC, or that another PC shares. */
export function WindowsFields({ form, change, field }: FormFields) {
  // A proposal fills a blank path only, so refreshing the list can't replace what was typed or
  // stored.
  const { installed, isLoading, refresh } = useInstalledPrinters(likely => {
    if (form.usbPath.trim() === '') change({ usbPath: likely })
  })
  const { busy, run } = useWork()
  // Undefined while the path is blank, which leaves the test button without an action.
  const printer = windowsTestPrinter(form)
  const tell = useWhileShown(({ success, message }: PrintResult) =>
    showAppSnack(success ? `Ticket de test envoyé à ${printer?.usbPath}` : message, { error: !success }),
  )
  // Unlike a proposal, a choice from the menu replaces whatever the field holds.
  const choices = installed.map(name => ({ label: name, action: () => change({ usbPath: name }) }))
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-start gap-2">
        <OvTextField
          className="flex-1"
          label="Imprimante Windows"
          hint={`Nom, ou ${sharedPath}`}
          icon={Printer}
          trailing={
            choices.length > 0 && (
              <OvMenu trigger={<OvIconButton icon={ChevronDown} label="Imprimantes installées" />} entries={choices} />
            )
          }
          {...field('usbPath')}
          data-testid="windows-printer-field"
        />
        <SearchButton label="Actualiser la liste" icon={RefreshCw} busy={isLoading} action={refresh} />
      </div>
      <p className="body-12.5 text-muted">
        {choices.length > 0 || isLoading
          ? 'Choisissez l’imprimante branchée en USB dans la liste, ou collez le lien d’une imprimante partagée par un autre PC :'
          : 'Aucune imprimante installée dans Windows. Branchez-la et installez son pilote, ou collez le lien d’une imprimante partagée par un autre PC :'}
      </p>
      <div className="flex items-center justify-between gap-3">
        <code className="font-mono body-13 select-text">{sharedPath}</code>
        <OvButton
          label={busy ? 'Impression...' : 'Imprimer un test'}
          icon={ReceiptText}
          variant="ghost"
          size="small"
          busy={busy}
          action={printer && (() => run(() => host.printers.printTest(printer).then(tell)))}
        />
      </div>
    </div>
  )
}

/** Looked for at once, and again when asked to. `propose` hears which one is most likely meant. */
function useInstalledPrinters(propose: (printer: string) => void) {
  const [installed, setInstalled] = useState<string[]>([])
  const { busy, run } = useWork()
  // Calls the latest propose, so its check for a blank path sees what was typed while the list was
  // loading.
  const proposeNow = useEffectEvent(propose)
  const show = useWhileShown(([printers, byDefault]: [string[], string | undefined]) => {
    setInstalled(printers)
    // The default printer counts only if it is in the list, else the first one is taken. With A
    // and B installed, a default of B proposes B, and a default of C proposes A. An empty list
    // proposes nothing.
    const likely = printers.find(name => name === byDefault) ?? printers[0]
    if (likely) proposeNow(likely)
  })
  const refresh = () =>
    run(async () => {
      // Both are asked at the same time. If either fails, show isn't called and the former list
      // stays.
      show(await Promise.all([host.printers.installedWindowsPrinters(), host.printers.defaultWindowsPrinter()]))
    })
  const begin = useEffectEvent(refresh)
  // The effect runs on mounting alone: refresh is new at each render, and as a dependency it would
  // start the search over and over.
  useEffect(() => void begin(), [])
  return { installed, isLoading: busy, refresh }
}
