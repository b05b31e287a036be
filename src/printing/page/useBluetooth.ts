import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { Bluetooth } from 'lucide-react'
import { createElement } from 'react'
import { create } from 'zustand'
import { host } from '../../link/page/host'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { PairedDevice } from '../PrinterLink'

interface BluetoothScanState {
  scanning: boolean
  /** Those that the last search found. */
  devices: PairedDevice[]
}

/** One search for the printers screen and the form that it opens. */
export const useBluetoothScan = create<BluetoothScanState>(() => ({ scanning: false, devices: [] }))

/** The system tells nobody when Bluetooth is switched on or off: it is asked while somebody looks. */
export function useBluetoothAvailable() {
  return useQuery({
    queryKey: [[], 'bluetooth'],
    queryFn: () => host.printers.isBluetoothAvailable(),
    refetchInterval: 2000,
    refetchOnWindowFocus: 'always',
    placeholderData: keepPreviousData,
  })
}

export async function scanBluetooth(): Promise<void> {
  if (useBluetoothScan.getState().scanning) return
  useBluetoothScan.setState({ scanning: true, devices: [] })
  try {
    let found = await host.printers.listPairedDevices()
    if (!found && (await ensureBluetoothPermissions())) found = await host.printers.listPairedDevices()
    if (found) useBluetoothScan.setState({ devices: found })
    else showAppSnack('Permissions Bluetooth requises pour scanner', { error: true })
  } catch (error) {
    showAppSnack(`Erreur scan: ${(error as Error).message}`, { error: true })
  } finally {
    useBluetoothScan.setState({ scanning: false })
  }
}

/** Only the user can give them, in the settings of the device. */
const ensureBluetoothPermissions = () =>
  showConfirmDialog({
    title: 'Permissions requises',
    icon: createElement(OvIconBadge, { icon: Bluetooth, hue: 'sky', size: 48 }),
    message:
      "L'application a besoin des permissions Bluetooth et localisation pour détecter les imprimantes.\n\nVeuillez les activer dans les paramètres de l'appareil.",
    confirm: 'Réessayer',
  })
