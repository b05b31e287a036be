/*
 * Lists the links to the pages for users, roles and the activity log. It keeps no state and reads
 * no data; a press on a row opens its page.
 */
import { History, KeyRound, Users } from 'lucide-react'
import { openPage } from '../../ui/navigation'
import { SettingsGroup } from './SettingsGroup'
import { SettingsLinkTile } from './SettingsLinkTile'

/**
 * Without a title, the group draws no heading and its section has no label.
 */
export function TeamSection() {
  return (
    <SettingsGroup>
      <SettingsLinkTile
        icon={Users}
        title="Gérer les utilisateurs"
        subtitle="Créer des comptes, attribuer des rôles, définir les PIN"
        action={() => openPage('/users')}
      />
      <SettingsLinkTile
        icon={KeyRound}
        title="Rôles et droits"
        subtitle="Choisir ce que chaque rôle peut faire (remises, crédit, retours, articles, rapports…)"
        action={() => openPage('/roles')}
      />
      <SettingsLinkTile
        icon={History}
        title="Journal"
        subtitle="Autorisations par code PIN, annulations, comptes et droits"
        action={() => openPage('/activity')}
      />
    </SettingsGroup>
  )
}
