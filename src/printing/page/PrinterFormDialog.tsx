/*
 * Adds a printer or edits an existing one in a dialog. All entries live in one useForm state; the
 * connection type and the role decide which group of fields is shown below them. The dialog
 * replaces the chosen Bluetooth device with its match in the latest search, and hands that checked
 * form to the field groups, to validation and to saving. The connection and drawer tests go to the
 * host directly and work on what is entered, without saving it first.
 */
import { Inbox, Network, Printer, Save, Search, Server, Tag } from 'lucide-react'
import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { host, useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { useWork } from '../../link/page/useWork'
import { FormDialog } from '../../ui/FormDialog'
import { OvButton } from '../../ui/OvButton'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { SwitchRow } from '../../ui/SwitchRow'
import { showAppSnack } from '../../ui/showAppSnack'
import { type Faults, useForm } from '../../ui/useForm'
import { useWhileShown } from '../../ui/useWhileShown'
import type { DrawerPin, PrinterConfig, PrinterConnectionType, PrinterPaperSize } from '../PrinterConfig'
import type { PrintResult } from '../PrinterLink'
import { drawerTestPrinter, type PrinterForm, portOf, printerForm, printerOf } from '../printerForm'
import { connectionIcons } from './connectionTypes'
import { SearchButton } from './SearchButton'
import { scanBluetooth, useBluetoothAvailable, useBluetoothScan } from './useBluetooth'
import { WindowsFields } from './WindowsFields'

interface PrinterFormDialogProps {
  /** None for a new printer. */
  edited?: PrinterConfig
  close: () => void
}

export function PrinterFormDialog({ edited, close }: PrinterFormDialogProps) {
  const entered = useForm(() => printerForm(edited))
  const { change, setFaults, field } = entered
  // A device counts as long as the last search has found it.
  const { devices } = useBluetoothScan()
  // Matched by address. If the latest search does not list the chosen device, this is undefined:
  // the select shows no choice and a Bluetooth printer cannot be saved until a search finds it
  // again.
  const device = devices.find(({ address }) => address === entered.form.device?.address)
  const form = { ...entered.form, device }
  // Carries the checked form to the field groups, while change still writes to the underlying
  // state.
  const fields = { ...entered, form }
  const recording = useRecording()
  const { busy, error, submit } = useSubmission()
  // While the answer is still pending, data is undefined, and that counts as unavailable.
  const isBluetoothAvailable = useBluetoothAvailable().data === true

  function save() {
    // Judges the checked form, not the raw entries, so a device that has vanished is caught here.
    const faults = faultsOf(form)
    // Set even when there are none, which removes the messages of an earlier attempt.
    setFaults(faults)
    if (Object.keys(faults).length > 0) return
    submit(async () => {
      const printer = printerOf(form, edited)
      // An edited printer keeps its id; a new one is sent without any.
      await (edited ? recording.printers.change({ id: edited.id, ...printer }) : recording.printers.add(printer))
      // Reached after the host has accepted the record. A failure skips it, so the dialog stays
      // open with its entries.
      close()
    })
  }

  // Bluetooth stays visible but cannot be chosen while it is unavailable. The final map narrows
  // the values from plain strings to the connection type, which the compiler would not infer here.
  const connections = [
    { value: 'network', label: 'Réseau' },
    { value: 'bluetooth', label: 'Bluetooth', disabled: !isBluetoothAvailable },
    { value: 'usb', label: 'USB' },
  ].map(segment => ({ ...segment, value: segment.value as PrinterConnectionType }))

  return (
    <FormDialog
      title={edited ? "Modifier l'imprimante" : 'Ajouter une imprimante'}
      icon={<OvIconBadge icon={Printer} hue="slate" size={40} />}
      width={450}
      confirm="Enregistrer"
      confirmIcon={Save}
      submit={save}
      busy={busy}
      error={error}
      close={close}
    >
      <OvTextField
        label="Nom de l'imprimante"
        hint="Ex: Imprimante Comptoir"
        icon={Tag}
        autoFocus={!edited}
        {...field('name')}
      />
      <ChoiceField
        label="Type de connexion"
        segments={connections.map(segment => ({ ...segment, icon: connectionIcons[segment.value] }))}
        selected={form.connectionType}
        onChange={connectionType => change({ connectionType })}
      />
      {form.connectionType === 'network' && <NetworkFields {...fields} />}
      {form.connectionType === 'bluetooth' && <BluetoothFields {...fields} />}
      {form.connectionType === 'usb' && <WindowsFields {...fields} />}
      <ChoiceField<PrinterPaperSize>
        label="Taille du papier"
        segments={[
          { value: 'mm58', label: '58mm' },
          { value: 'mm80', label: '80mm' },
        ]}
        selected={form.paperSize}
        onChange={paperSize => change({ paperSize })}
      />
      <ChoiceField
        label="Utilisée pour"
        segments={[
          { value: 'receipt', label: 'Caisse' },
          { value: 'kitchen', label: 'Cuisine' },
          { value: 'bar', label: 'Bar' },
        ]}
        selected={form.role}
        onChange={role => change({ role })}
        help="Cuisine et Bar : bons de commande du mode restaurant."
      />
      {form.role === 'receipt' && <DrawerFields {...fields} edited={edited} />}
    </FormDialog>
  )
}

export type FormFields = ReturnType<typeof useForm<PrinterForm>>

/**
 * A key is present just when its field is at fault, since spreading false adds nothing; save
 * relies on that when it counts the keys. Address, USB path and device are each required for their
 * own connection type, so a blank address does not stop a USB printer.
 */
function faultsOf({ name, connectionType, ipAddress, usbPath, device }: PrinterForm): Faults<PrinterForm> {
  return {
    ...(name === '' && { name: 'Nom requis' }),
    ...(connectionType === 'network' && ipAddress.trim() === '' && { ipAddress: 'IP requise' }),
    ...(connectionType === 'usb' && usbPath.trim() === '' && { usbPath: 'Choisissez une imprimante' }),
    ...(connectionType === 'bluetooth' && !device && { device: 'Veuillez sélectionner une imprimante Bluetooth' }),
  }
}

interface ChoiceFieldProps<T> {
  label: string
  /**
   * Borrowed from the segmented control's own props, so the two cannot drift apart.
   */
  segments: Parameters<typeof OvSegmentedControl<T>>[0]['segments']
  selected: T
  onChange: (value: T) => void
  help?: string
}

/**
 * The label is used twice: as visible text above, and as the label passed to the control itself.
 * The type parameter ties the segments, the selection and the callback to the same set of values.
 */
function ChoiceField<T>({ label, help, ...control }: ChoiceFieldProps<T>) {
  return (
    <div className="flex flex-col items-start gap-1.5">
      <span className="body-13.5 font-semibold text-muted">{label}</span>
      <OvSegmentedControl label={label} {...control} />
      {help && <span className="body-12 text-muted">{help}</span>}
    </div>
  )
}

/**
 * The port field overrides the onChange that field('port') supplies, so it must stand after that
 * spread. It drops everything but digits: "91a0" becomes "910".
 */
function NetworkFields({ form, change, field }: FormFields) {
  const { busy, run } = useWork()
  const { ipAddress } = form
  const tell = useWhileShown((isReached: boolean) =>
    showAppSnack(isReached ? 'Connexion réussie !' : 'Échec de connexion', { error: !isReached }),
  )
  // Tests the address as it is typed now, trimmed, with the port that portOf derives from the
  // form. The button has no action while the address is blank, so the host is not asked about an
  // empty one.
  const testConnection = () => host.printers.testConnection(ipAddress.trim(), portOf(form)).then(tell)
  return (
    <div className="flex flex-col gap-2">
      <div className="flex gap-3">
        <OvTextField
          className="flex-3"
          label="Adresse IP"
          hint="192.168.1.100"
          icon={Server}
          inputMode="decimal"
          {...field('ipAddress')}
        />
        <OvTextField
          className="flex-1"
          label="Port"
          hint="9100"
          inputMode="numeric"
          maxLength={5}
          {...field('port')}
          onChange={port => change({ port: port.replace(/\D/g, '') })}
        />
      </div>
      <OvButton
        label={busy ? 'Test...' : 'Tester la connexion'}
        icon={Network}
        variant="ghost"
        size="small"
        className="self-end"
        busy={busy}
        action={ipAddress.trim() ? () => run(testConnection) : undefined}
      />
    </div>
  )
}

/**
 * The select deals in addresses, while the form stores the whole device, looked up again in the
 * list on each choice. A device without a name is listed under its address.
 */
function BluetoothFields({ form, change, faults }: FormFields) {
  const { scanning, devices } = useBluetoothScan()
  // Also true after a search that found nothing, so the hint to scan comes back then.
  const isUnsearched = devices.length === 0 && !scanning
  return (
    <div className="flex items-start gap-2">
      <OvSelect
        className="flex-1"
        label="Imprimante Bluetooth"
        icon={connectionIcons.bluetooth}
        value={form.device?.address ?? null}
        options={devices.map(({ name, address }) => ({ value: address, label: name || address }))}
        onChange={chosen => change({ device: devices.find(({ address }) => address === chosen) })}
        error={faults.device}
        help={isUnsearched ? 'Appuyez sur le bouton pour scanner les appareils appairés' : undefined}
      />
      <SearchButton label="Scanner" icon={Search} busy={scanning} action={scanBluetooth} />
    </div>
  )
}

function DrawerFields({ form, change, edited }: FormFields & { edited?: PrinterConfig }) {
  const { busy, run } = useWork()
  const pins = useRef<HTMLDivElement>(null)
  // Success means no more than that the order was sent; whether the drawer opened is for the user
  // to see, so the text suggests the other pin. A failure shows the host's own message.
  const tell = useWhileShown(({ success, message }: PrintResult) => {
    const sent = 'Ordre envoyé : le tiroir doit s’ouvrir. Sinon, essayez l’autre broche.'
    showAppSnack(success ? sent : message, { error: !success })
  })
  const testDrawer = async () => {
    // Built from the current entries and the stored printer, so a pin can be tried before it is
    // saved. If no printer can be made of them, the user is told to choose one.
    const printer = drawerTestPrinter(form, edited)
    if (printer) tell(await host.printers.openDrawer(printer))
    else showAppSnack('Choisissez d’abord l’imprimante', { error: true })
  }
  return (
    <>
      <SwitchRow
        title="Ouvrir le tiroir-caisse"
        subtitle="À chaque vente payée en espèces, dès le début du ticket (tiroir branché sur l’imprimante). Bouton aussi dans l’écran Caisse."
        checked={form.openDrawer}
        onChange={openDrawer => {
          // Forces the render to finish now, so that the pin row exists and its ref is set when
          // the next line scrolls to it. With a normal batched update the ref would still be null
          // on switching on. On switching off the row is gone, and the optional call does nothing.
          flushSync(() => change({ openDrawer }))
          // They may stand below the end of the dialog.
          pins.current?.scrollIntoView({ block: 'nearest' })
        }}
        data-testid="printer-open-drawer"
      />
      {form.openDrawer && (
        <div ref={pins} className="flex scroll-mb-6 flex-wrap items-center justify-between gap-2">
          <OvSegmentedControl<DrawerPin>
            label="Broche"
            segments={[
              { value: 2, label: 'Broche 2 (courant)' },
              { value: 5, label: 'Broche 5' },
            ]}
            selected={form.drawerPin}
            onChange={drawerPin => change({ drawerPin })}
            data-testid="printer-drawer-pin"
          />
          <OvButton
            label="Tester le tiroir"
            icon={Inbox}
            variant="ghost"
            size="small"
            busy={busy}
            action={() => run(testDrawer)}
            data-testid="printer-test-drawer"
          />
        </div>
      )}
    </>
  )
}
