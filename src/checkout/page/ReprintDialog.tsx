/*
 * Lets the user choose a printer and whether the ticket is marked as a copy, then hands both to
 * the caller through close. It prints nothing itself. The two choices live in the dialog's own
 * state and are lost when it goes away. Without a printer chosen, the print button has no action,
 * so the dialog can only be left.
 */
import { Bluetooth, Copy, type LucideIcon, Network, Printer, Receipt, TriangleAlert, Usb } from 'lucide-react'
import { useState } from 'react'
import { formatMoney } from '../../common/format'
import type { Sale } from '../../data/db/tables'
import type { PrinterConfig, PrinterConnectionType } from '../../printing/PrinterConfig'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSelect } from '../../ui/OvSelect'

export interface Reprint {
  printerId: string
  /**
   * Also changes the label of the print button, so that the user sees which kind of ticket will
   * come out.
   */
  isDuplicate: boolean
}

interface ReprintDialogProps {
  sale: Sale
  /**
   * May be empty: a warning then takes the place of the selection.
   */
  printers: PrinterConfig[]
  /**
   * Called with a Reprint when printing is confirmed, and without one when the dialog is only
   * closed. The caller must print nothing in the second case.
   */
  close: (reprint?: Reprint) => void
}

/**
 * The Record type demands an icon for each connection type, so a new one must be added here to
 * compile.
 */
const connections: Record<PrinterConnectionType, LucideIcon> = { network: Network, bluetooth: Bluetooth, usb: Usb }

/** Asks on which printer a ticket is printed again, and whether it is marked as a copy. */
export function ReprintDialog({ sale, printers, close }: ReprintDialogProps) {
  // The default printer if there is one, otherwise the first. Of A and B with B as default it is
  // B, with no default it is A, and for an empty list it is undefined.
  const usual = printers.find(({ isDefault }) => isDefault) ?? printers[0]
  // useState reads this value on the first render only. The printers must therefore be loaded
  // before the dialog is shown: if they came later, the choice would stay null and the print
  // button without action until one is picked by hand.
  const [printerId, choosePrinter] = useState(usual?.id ?? null)
  const [isDuplicate, setDuplicate] = useState(false)
  return (
    <OvDialog
      title="Imprimer le ticket"
      icon={<OvIconBadge icon={Printer} hue="officine" size={44} solid />}
      width={370}
      onClose={close}
      actions={
        <>
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton
            label={isDuplicate ? 'Imprimer duplicata' : 'Imprimer'}
            icon={Printer}
            action={printerId === null ? undefined : () => close({ printerId, isDuplicate })}
            autofocus
          />
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <OvCallout icon={Receipt} title={sale.reference} text={`Total: ${formatMoney(sale.total)}`} />
        {printers.length > 0 ? (
          <OvSelect
            label="Imprimante"
            value={printerId}
            onChange={choosePrinter}
            options={printers.map(({ id, name, connectionType, isDefault }) => ({
              value: id,
              label: name,
              mark: <Icon icon={connections[connectionType]} className="text-muted" />,
              detail: isDefault ? 'Par défaut' : undefined,
            }))}
          />
        ) : (
          <OvCallout
            icon={TriangleAlert}
            tone="warn"
            title="Aucune imprimante configurée."
            text="Allez dans Paramètres > Imprimantes pour en ajouter une."
          />
        )}
        <DuplicateChoice checked={isDuplicate} onChange={setDuplicate} />
      </div>
    </OvDialog>
  )
}

/**
 * The whole frame is the label, so a press anywhere in it switches the checkbox. That works
 * through the id, which must be the same in both places and occur once in the page.
 */
function DuplicateChoice({ checked, onChange }: { checked: boolean; onChange: (checked: boolean) => void }) {
  return (
    <label
      htmlFor="duplicate"
      className="flex items-center gap-3 rounded-control border border-control px-3 py-2 has-checked:border-brand has-checked:bg-brand-tint"
    >
      <OvCheckbox id="duplicate" checked={checked} onChange={onChange} />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-strong">Imprimer comme DUPLICATA</span>
        <span className="block body-12.5">Le ticket sera marqué comme une copie</span>
      </span>
      <Icon icon={Copy} className="text-muted" />
    </label>
  )
}
