/*
 * Shows the sales and stock settings as the host gives them, and sends changes back to it. The
 * switch saves on a press, while the two values are first edited in a dialog. The dialog's promise
 * gives the new text, or undefined when there is none, and a value that hasn't changed is not
 * sent. What the dialog lets through is shaped by the format and validate functions given here.
 */
import { useQuery } from '@tanstack/react-query'
import { BellRing, Hash, Printer } from 'lucide-react'
import { formatUpperCaseInput } from '../../common/fieldFormat'
import { formatDocumentNumber } from '../../common/format'
import { host } from '../../link/page/host'
import { OvLoading } from '../../ui/OvLoading'
import { showDialog } from '../../ui/showDialog'
import { SettingsErrorTile } from './SettingsErrorTile'
import { SettingsGroup } from './SettingsGroup'
import { SettingsSwitchTile } from './SettingsSwitchTile'
import { SettingsValueTile } from './SettingsValueTile'
import { SettingValueDialog } from './SettingValueDialog'
import { saveSetting } from './saveSetting'

export function SalesSettingsSection() {
  // Query keys match by their first elements, so invalidating [['settings']] reaches this query
  // too.
  const { data: settings, error } = useQuery({
    queryKey: [['settings'], 'sales'],
    queryFn: () => host.settings.salesSettings(),
  })
  // Stands before the check for missing settings, since after a failed first load there are none
  // and the page would seem to be loading for ever.
  if (error) return <SettingsErrorTile message={`Impossible de charger les réglages : ${error.message}`} />
  if (!settings) return <OvLoading />
  const { autoPrintReceipt, receiptPrefix, lowStockThreshold } = settings
  return (
    <>
      <SettingsGroup title="Ventes et tickets">
        <SettingsSwitchTile
          icon={Printer}
          title="Imprimer le ticket après chaque vente"
          subtitle="Sur l'imprimante par défaut, dès le paiement validé"
          value={autoPrintReceipt}
          onChange={enabled => saveSetting(host.settings.setAutoPrintReceipt(enabled))}
        />
        <SettingsValueTile
          icon={Hash}
          title="Préfixe des numéros de ticket"
          subtitle={`Exemple : ${ticketNumberExample(receiptPrefix)}`}
          value={receiptPrefix}
          action={() => editReceiptPrefix(receiptPrefix)}
        />
      </SettingsGroup>
      <SettingsGroup title="Stock">
        <SettingsValueTile
          icon={BellRing}
          title="Seuil d'alerte par défaut"
          subtitle="Proposé à la création d'un article. Modifiable ensuite pour chaque article."
          value={`${lowStockThreshold} unités`}
          action={() => editLowStockThreshold(lowStockThreshold)}
        />
      </SettingsGroup>
    </>
  )
}

/** The first ticket of today. */
const ticketNumberExample = (prefix: string) => formatDocumentNumber(prefix, new Date(), 1)

/**
 * Characters other than unaccented letters and digits are dropped as they are typed, so 'A-B' is
 * kept as 'AB'. An empty prefix can be typed but not saved. The preview shows the number that the
 * text in the field would lead to, before anything is stored.
 */
async function editReceiptPrefix(current: string): Promise<void> {
  const prefix = await showDialog<string>(close => (
    <SettingValueDialog
      title="Préfixe des numéros de ticket"
      help="Lettres et chiffres, 6 caractères maximum."
      initialValue={current}
      maxLength={6}
      format={text => formatUpperCaseInput(text.replace(/[^A-Za-z0-9]/g, ''))}
      validate={text => (text ? undefined : 'Le préfixe est requis')}
      preview={ticketNumberExample}
      close={close}
    />
  ))
  if (prefix === undefined || prefix === current) return
  saveSetting(host.settings.setReceiptPrefix(prefix), 'Préfixe enregistré')
}

/**
 * The field keeps digits only and can't be saved empty, so Number gets neither a sign nor a
 * fraction, and an emptied field can't become a threshold of 0.
 */
async function editLowStockThreshold(current: number): Promise<void> {
  const text = await showDialog<string>(close => (
    <SettingValueDialog
      title="Seuil d'alerte par défaut"
      help="Une alerte apparaît quand le stock d'un article descend à ce niveau."
      initialValue={String(current)}
      unit="unités"
      inputMode="numeric"
      maxLength={5}
      format={text => text.replace(/\D/g, '')}
      validate={text => (text ? undefined : 'Entrez un nombre')}
      close={close}
    />
  ))
  // Compared as numbers, so '010' counts as unchanged when the threshold is 10.
  if (text === undefined || Number(text) === current) return
  saveSetting(host.settings.setLowStockThreshold(Number(text)), 'Seuil enregistré')
}
