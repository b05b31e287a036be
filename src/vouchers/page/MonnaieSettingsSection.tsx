/*
 * Loads the state of the voucher module from the host and draws the switch from it, with the setup
 * panel below only while the module is on. The switch shows what the host last reported, not what
 * was just clicked.
 */
import { useQuery } from '@tanstack/react-query'
import { Coins } from 'lucide-react'
import { host } from '../../link/page/host'
import { SettingsErrorTile } from '../../settings/page/SettingsErrorTile'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsSwitchTile } from '../../settings/page/SettingsSwitchTile'
import { saveSetting } from '../../settings/page/saveSetting'
import { OvLoading } from '../../ui/OvLoading'
import { MonnaieModulePanel } from './MonnaieModulePanel'

/** Lets the owner give and take vouchers on this till, and follow how far it is set up. */
export function MonnaieSettingsSection() {
  const { data: state, error } = useQuery({
    queryKey: [['monnaie', 'settings'], 'state'],
    queryFn: () => host.monnaie.state(),
  })
  // Tested before the data: if a later fetch fails, the error replaces the whole section, even
  // though the earlier state is still held.
  if (error) return <SettingsErrorTile message={`Impossible de charger les réglages : ${error.message}`} />
  if (!state) return <OvLoading />
  return (
    <>
      <SettingsGroup title="Olvex Monnaie">
        <SettingsSwitchTile
          icon={Coins}
          title="Activer Olvex Monnaie sur cette caisse"
          subtitle={
            state.moduleOn
              ? 'Rendre la monnaie par un bon QR et accepter la monnaie Olvex en paiement'
              : "Désactivé : la caisse rend et encaisse comme d'habitude"
          }
          value={state.moduleOn}
          onChange={isOn => saveSetting(switchModule(isOn))}
          data-testid="monnaie-module"
        />
      </SettingsGroup>
      {state.moduleOn && <MonnaieModulePanel state={state} />}
    </>
  )
}

async function switchModule(isOn: boolean): Promise<void> {
  // The setting must be stored before the refresh. If storing fails, no refresh follows and the
  // failure goes to saveSetting. Switching off needs no refresh.
  await host.settings.setVoucherModuleEnabled(isOn)
  if (isOn) await host.monnaie.refresh(true)
}
