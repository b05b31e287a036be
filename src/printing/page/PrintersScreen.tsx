/*
 * Lists the shop's printers and opens the dialog to add or edit one. The list comes from a query
 * and is drawn once loaded, while the connection cards and the guides stand outside it and stay
 * visible if loading fails. Bluetooth state is read through shared hooks, which the form dialog
 * uses as well.
 */
import { useQuery } from '@tanstack/react-query'
import { Bluetooth, BluetoothOff, Network, Plus } from 'lucide-react'
import { plural } from '../../common/format'
import { host } from '../../link/page/host'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showDialog } from '../../ui/showDialog'
import type { PrinterConfig } from '../PrinterConfig'
import { ConnectionHelpCard } from './ConnectionHelpCard'
import { PrinterFormDialog } from './PrinterFormDialog'
import { PrinterTile } from './PrinterTile'
import { SetupGuideCard } from './SetupGuideCard'
import { SupportedPlatformsCard } from './SupportedPlatformsCard'
import { scanBluetooth, useBluetoothAvailable, useBluetoothScan } from './useBluetooth'

/**
 * Called without a printer, it opens an empty form for a new one. The arrow around close makes
 * sure that no argument is passed on to it.
 */
const openForm = (edited?: PrinterConfig) =>
  showDialog(close => <PrinterFormDialog edited={edited} close={() => close()} />)

/** The ticket printers of the shop. */
export function PrintersScreen() {
  // The inner function names its parameter printers too: there it is the loaded array, here it is
  // the query.
  const printers = useQuery({ queryKey: [['settings'], 'printers'], queryFn: () => host.printers.list() })
  return (
    <OvPageScaffold
      title="Imprimantes"
      backRoute="/settings"
      actions={<HeaderActionButton primary label="Ajouter" icon={Plus} action={() => openForm()} />}
    >
      <div className="mx-auto flex max-w-260 flex-col gap-4 p-3">
        <ConnectionCards />
        <OvLoaded query={printers} failure="Impossible de charger les imprimantes">
          {printers => <PrinterList printers={printers} />}
        </OvLoaded>
        <SupportedPlatformsCard />
        <SetupGuideCard />
      </div>
    </OvPageScaffold>
  )
}

function ConnectionCards() {
  // The network card has a fixed status; only the Bluetooth card follows live values.
  const bluetooth = useBluetoothAvailable()
  const { scanning, devices } = useBluetoothScan()
  const found = devices.length
  // An answer that is pending or failed without data counts as switched off, which also takes the
  // scan action from the card.
  const isAvailable = bluetooth.data === true

  async function checkBluetooth() {
    // It may be on and only not permitted: the search asks for that.
    if ((await bluetooth.refetch()).data !== true) await scanBluetooth()
  }

  return (
    <div className="grid grid-cols-2 gap-3">
      <ConnectionHelpCard
        icon={Network}
        title="Réseau"
        subtitle="WiFi / Ethernet"
        status={{ label: 'Disponible', tone: 'ok' }}
      />
      <ConnectionHelpCard
        icon={isAvailable ? Bluetooth : BluetoothOff}
        title="Bluetooth"
        subtitle={found > 0 ? `${found} appareil${plural(found)} trouvé${plural(found)}` : undefined}
        status={isAvailable ? { label: 'Activé', tone: 'ok' } : { label: 'Désactivé', tone: 'neutral' }}
        refresh={checkBluetooth}
        scan={isAvailable ? scanBluetooth : undefined}
        scanning={scanning}
      />
    </div>
  )
}

/**
 * With no printers, an invitation to add the first one takes the place of the list, under the same
 * heading and a count of 0. Each tile is keyed by the printer's id, so its busy state stays with
 * the right printer when the order changes.
 */
function PrinterList({ printers }: { printers: PrinterConfig[] }) {
  const count = printers.length
  return (
    <>
      <div className="flex items-baseline justify-between gap-3 px-1">
        <h2 className="display-17">Imprimantes configurées</h2>
        <span className="body-13 text-muted">{`${count} imprimante${plural(count)}`}</span>
      </div>
      {count === 0 ? (
        <OvSectionCard>
          <OvEmptyState
            pattern="corner"
            title="Aucune imprimante configurée"
            text="Ajoutez une imprimante réseau ou Bluetooth"
            action={
              <OvButton label="Ajouter une imprimante" variant="secondary" icon={Plus} action={() => openForm()} />
            }
          />
        </OvSectionCard>
      ) : (
        <div className="flex flex-col gap-3">
          {printers.map(printer => (
            <PrinterTile key={printer.id} printer={printer} edit={() => openForm(printer)} />
          ))}
        </div>
      )}
    </>
  )
}
