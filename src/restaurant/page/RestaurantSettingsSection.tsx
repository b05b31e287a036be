/*
 * Shows the restaurant part of the settings: the switch for the mode itself and, only while it is
 * on, the groups for the room, other orders, kitchen slips and quick notes. Values come down from
 * useRestaurantSettings, and each change goes out on its own through saveSetting, so there is no
 * form to submit. The two editors at the end get their part of the settings as props and save in
 * the same way. Nothing is held in local state.
 */
import { Bike, LayoutGrid, Printer, ShoppingBag, Users, UtensilsCrossed } from 'lucide-react'
import { host } from '../../link/page/host'
import { SettingsGroup } from '../../settings/page/SettingsGroup'
import { SettingsLinkTile } from '../../settings/page/SettingsLinkTile'
import { SettingsSwitchTile } from '../../settings/page/SettingsSwitchTile'
import { saveSetting } from '../../settings/page/saveSetting'
import { go, openPage } from '../../ui/navigation'
import { OvLoading } from '../../ui/OvLoading'
import { KitchenRoutingEditor } from './KitchenRoutingEditor'
import { QuickNotesEditor } from './QuickNotesEditor'
import { useRestaurantSettings } from './useRestaurantSettings'

export function RestaurantSettingsSection() {
  // The same hook that the dining room uses, which is where the mode, takeaway and delivery
  // switches take effect.
  const { data: settings } = useRestaurantSettings()
  // Waits for the settings, unlike the dining room, which goes ahead without them: a switch drawn
  // now would have to show a value that isn't known yet.
  if (!settings) return <OvLoading />
  // Can be taken apart only after the check above, since settings may be undefined before it.
  const { mode, askCovers, takeaway, delivery, quickNotes, routing } = settings
  // Turning the mode off hides the other groups but sends nothing except the mode, so no other
  // setting is changed from here. The three flags share one host call and are told apart by the
  // name given as its first argument; each name has to stay paired with the value its switch
  // shows. The plan of the room is opened with go, the pages for tables and printers with
  // openPage.
  return (
    <>
      <SettingsGroup title="Mode restaurant">
        <SettingsSwitchTile
          icon={UtensilsCrossed}
          title="Activer le mode restaurant"
          subtitle={
            mode
              ? 'Plan de salle, commandes par table et bons de cuisine activés'
              : 'Désactivé : la caisse fonctionne comme une boutique'
          }
          value={mode}
          onChange={enabled => saveSetting(host.settings.setRestaurantMode(enabled))}
        />
      </SettingsGroup>
      {mode && (
        <>
          <SettingsGroup title="Salle">
            <SettingsLinkTile
              icon={LayoutGrid}
              title="Plan de salle"
              subtitle="Ouvrir les tables et suivre les commandes en cours"
              action={() => go('/tables')}
            />
            <SettingsLinkTile
              icon={LayoutGrid}
              title="Salles et tables"
              subtitle="Ajouter, renommer ou supprimer des salles et des tables"
              action={() => openPage('/tables/manage')}
            />
            <SettingsSwitchTile
              icon={Users}
              title="Demander le nombre de couverts"
              subtitle="À l'ouverture d'une table (ticket moyen par couvert)"
              value={askCovers}
              onChange={enabled => saveSetting(host.restaurant.setRestaurantFlag('restaurant_ask_covers', enabled))}
            />
          </SettingsGroup>
          <SettingsGroup title="Autres commandes">
            <SettingsSwitchTile
              icon={ShoppingBag}
              title="À emporter"
              subtitle="Commandes numérotées sans table"
              value={takeaway}
              onChange={enabled => saveSetting(host.restaurant.setRestaurantFlag('restaurant_takeaway', enabled))}
            />
            <SettingsSwitchTile
              icon={Bike}
              title="Livraison"
              subtitle="Avec le nom, le téléphone et l'adresse du client"
              value={delivery}
              onChange={enabled => saveSetting(host.restaurant.setRestaurantFlag('restaurant_delivery', enabled))}
            />
          </SettingsGroup>
          <SettingsGroup title="Bons de cuisine">
            <SettingsLinkTile
              icon={Printer}
              title="Imprimantes Cuisine et Bar"
              subtitle="Dans Imprimantes, choisissez « Utilisée pour : Cuisine » ou « Bar »"
              action={() => openPage('/printers')}
            />
            <KitchenRoutingEditor routing={routing} />
          </SettingsGroup>
          <SettingsGroup title="Notes rapides sur les plats">
            <QuickNotesEditor notes={quickNotes} />
          </SettingsGroup>
        </>
      )}
    </>
  )
}
