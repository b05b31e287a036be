/*
 * Checks how a form becomes the printer to store, and which printer a test of the cash drawer goes
 * to. The cases start from an empty form or a stored printer and change only the fields that
 * matter.
 */
import { expect, test } from 'vitest'
import { somePrinter } from './host/testPrinter'
import { drawerTestPrinter, isSharedWindowsPrinter, printerForm, printerOf } from './printerForm'

const device = { name: 'PT-210', address: 'AA:BB' }

test('a new printer is one of the network until said otherwise', () => {
  // An empty port counts as 0 and so falls back on 9100.
  expect(printerOf({ ...printerForm(), name: 'Comptoir', ipAddress: ' 192.168.1.100 ', port: '' })).toEqual({
    name: 'Comptoir',
    connectionType: 'network',
    ipAddress: '192.168.1.100',
    port: 9100,
    bluetoothAddress: null,
    bluetoothName: null,
    usbPath: null,
    paperSize: 'mm80',
    isDefault: false,
    openDrawer: false,
    drawerPin: 2,
    bluetoothFastWrite: true,
    role: 'receipt',
  })
})

test('a printer keeps only what its connection and its use call for', () => {
  const edited = somePrinter({ openDrawer: true, isDefault: true })
  // The form has no isDefault, so that comes from the edited printer. The kitchen role turns the
  // drawer off although the form still has it on.
  const form = { ...printerForm(edited), connectionType: 'bluetooth', device, role: 'kitchen' } as const
  expect(printerOf(form, edited)).toMatchObject({
    ipAddress: null,
    port: null,
    bluetoothAddress: 'AA:BB',
    bluetoothName: 'PT-210',
    openDrawer: false,
    isDefault: true,
  })
  const shared = printerOf({ ...printerForm(), connectionType: 'usb', usbPath: ' //PC/Ticket ' })
  expect(shared.usbPath).toBe('\\\\PC\\Ticket')
  expect([' \\\\PC\\T', '//PC/T', 'EPSON TM'].map(isSharedWindowsPrinter)).toEqual([true, true, false])
})

test('the drawer is tried on the printer that is meant', () => {
  const stored = somePrinter({ connectionType: 'bluetooth', ipAddress: null, bluetoothAddress: 'CC:DD' })
  // printerForm doesn't take over the stored device, so the address comes from the edited printer
  // until another device is chosen.
  expect(drawerTestPrinter(printerForm(stored), stored)?.bluetoothAddress).toBe('CC:DD')
  expect(drawerTestPrinter({ ...printerForm(stored), device }, stored)?.bluetoothAddress).toBe('AA:BB')
  // The stored Bluetooth address no longer counts once the network is chosen, and no IP address is
  // there to replace it.
  expect(drawerTestPrinter({ ...printerForm(stored), connectionType: 'network' }, stored)).toBeUndefined()
  expect(drawerTestPrinter({ ...printerForm(), ipAddress: '  ' })).toBeUndefined()
})
