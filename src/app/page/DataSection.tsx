import { DatabaseBackup, Trash2 } from 'lucide-react'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsLinkTile } from '../../settings/page/SettingsLinkTile'
import { emptyTill } from '../../till/page/emptyTill'
import { openPage } from '../../ui/navigation'

export function DataSection() {
  return (
    <SettingsGroup>
      <SettingsLinkTile
        icon={DatabaseBackup}
        title="Sauvegardes"
        subtitle="Sauvegarder ou restaurer les données de cet appareil"
        action={() => openPage('/backup')}
      />
      <SettingsLinkTile
        icon={Trash2}
        tone="err"
        title="Vider cette caisse"
        subtitle="Repartir d’une caisse vide, par exemple pour une autre pharmacie"
        action={emptyTill}
      />
    </SettingsGroup>
  )
}
