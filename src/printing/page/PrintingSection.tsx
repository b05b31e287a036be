/*
 * Two settings tiles that lead on to the page for printers and to the one for the ticket's logo
 * and heading. Nothing is loaded or kept here: pressing a tile only calls openPage with its route.
 */
import { Image, Printer } from 'lucide-react'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsLinkTile } from '../../settings/page/SettingsLinkTile'
import { openPage } from '../../ui/navigation'

export function PrintingSection() {
  return (
    <SettingsGroup>
      <SettingsLinkTile
        icon={Printer}
        title="Imprimantes"
        subtitle="Ajouter une imprimante thermique, choisir celle par défaut"
        action={() => openPage('/printers')}
      />
      <SettingsLinkTile
        icon={Image}
        title="Logo et en-tête du ticket"
        subtitle="Logo, nom et coordonnées imprimés en haut des tickets"
        action={() => openPage('/logo')}
      />
    </SettingsGroup>
  )
}
