/*
 * Shows one configured printer with its details, a test button and a menu of actions. Test print
 * and drawer share one busy flag and report their result through tell. Setting the default and
 * deleting run outside that flag and show their own failures. Editing is left to the caller
 * through the edit callback.
 */
import {
  Bluetooth,
  EllipsisVertical,
  Inbox,
  Network,
  Pencil,
  ReceiptText,
  Ruler,
  Star,
  Trash2,
  Users,
} from 'lucide-react'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useWork } from '../../link/page/useWork'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMenu } from '../../ui/OvMenu'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showAppSnack } from '../../ui/showAppSnack'
import { useWhileShown } from '../../ui/useWhileShown'
import type { PrinterConfig } from '../PrinterConfig'
import { connectionAddress, connectionIcons, connectionLabel } from './connectionTypes'
import { showPrintResult } from './showPrintResult'

/**
 * The receipt role has no entry; PrinterChips falls back to "Caisse" for it and for any role not
 * listed.
 */
const roles: Record<string, string> = { kitchen: 'Cuisine', bar: 'Bar' }

export function PrinterTile({ printer, edit }: { printer: PrinterConfig; edit: () => void }) {
  const { busy, run } = useWork()
  // Shared by both actions below, since printTest and openDrawer on the host answer with a result
  // that is shown in the same way.
  const tell = useWhileShown(showPrintResult)
  // Used by the menu and by the button on the tile. A rejected call is not handled here but passes
  // to run.
  const printTest = () => run(() => host.printers.printTest(printer).then(tell))
  const openDrawer = () => run(() => host.printers.openDrawer(printer).then(tell))

  // An empty array spreads to nothing, so the drawer entry appears only for a printer set to open
  // one, and the default entry only while the printer is not the default already.
  const entries = [
    { label: 'Modifier', icon: Pencil, action: edit },
    { label: 'Test impression', icon: ReceiptText, action: printTest },
    ...(printer.openDrawer ? [{ label: 'Ouvrir le tiroir', icon: Inbox, action: openDrawer }] : []),
    ...(printer.isDefault ? [] : [{ label: 'Par défaut', icon: Star, action: () => setDefault(printer) }]),
    { label: 'Supprimer', icon: Trash2, danger: true, apart: true, action: () => confirmDelete(printer) },
  ]
  return (
    <OvSectionCard spacing={16} className="flex flex-col gap-3" data-testid={`printer-${printer.id}`}>
      <div className="flex items-center gap-3">
        <OvIconBadge icon={connectionIcons[printer.connectionType]} hue="slate" size={44} solid={printer.isDefault} />
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-2">
            <span className="truncate body-15 font-bold text-strong">{printer.name}</span>
            {printer.isDefault && <OvChip label="Par défaut" tone="brand" />}
          </div>
          <div className="line-clamp-2 body-13 text-muted wrap-anywhere">{connectionAddress(printer)}</div>
        </div>
        <OvMenu trigger={<OvIconButton icon={EllipsisVertical} label="Plus d'actions" />} entries={entries} />
      </div>
      <div className="flex items-end gap-3">
        <PrinterChips printer={printer} />
        <OvButton label="Test d'impression" variant="secondary" size="small" busy={busy} action={printTest} />
      </div>
    </OvSectionCard>
  )
}

function PrinterChips({ printer }: { printer: PrinterConfig }) {
  // The address and Bluetooth name chips depend on whether the value is set, not on the connection
  // type. Any paper size other than mm58 is labelled 80mm.
  const { paperSize, role, openDrawer, drawerPin, ipAddress, port, bluetoothName } = printer
  return (
    <div className="flex min-w-0 flex-1 flex-wrap gap-2">
      <OvChip icon={Ruler} label={paperSize === 'mm58' ? '58mm' : '80mm'} />
      <OvChip icon={Users} label={roles[role] ?? 'Caisse'} />
      <OvChip icon={connectionIcons[printer.connectionType]} label={connectionLabel(printer)} />
      {openDrawer && <OvChip icon={Inbox} label={`Tiroir-caisse (broche ${drawerPin})`} />}
      {ipAddress && <OvChip icon={Network} label={`${ipAddress}:${port}`} />}
      {bluetoothName && <OvChip icon={Bluetooth} label={bluetoothName} />}
    </div>
  )
}

async function setDefault({ id, name }: PrinterConfig): Promise<void> {
  // Success and failure are the two arguments of one then, so the confirmation is not shown after
  // a failure. The failure is dealt with here and does not reach the menu.
  await host.printers.setDefault(id).then(() => showAppSnack(`${name} définie par défaut`), showFailure)
}

async function confirmDelete({ id, name }: PrinterConfig): Promise<void> {
  const isConfirmed = await confirmRemoval({
    title: "Supprimer l'imprimante ?",
    message: `Voulez-vous supprimer "${name}" ?`,
  })
  // Declining ends the action without a call to the host. The catch covers the removal, not the
  // question before it.
  if (isConfirmed) await host.printers.remove(id).catch(showFailure)
}
