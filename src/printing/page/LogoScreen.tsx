/*
 * Edits the shop's logo and the header and document details around it. LogoScreen reads both
 * records from the host and mounts IdentityForm once they are there. The form then keeps two kinds
 * of state: the logo config, which LogoCard changes through setConfig, and the text fields, which
 * the other cards change through useForm. On save, both are compared with what was loaded, so that
 * the host is sent the changes.
 */
import { Save } from 'lucide-react'
import { useState } from 'react'
import { host } from '../../link/page/host'
import { useReadOnce } from '../../link/page/useReadOnce'
import { useWork } from '../../link/page/useWork'
import type { LogoConfig } from '../../settings/LogoConfig'
import type { ShopInfo } from '../../settings/ShopInfo'
import { Form } from '../../ui/Form'
import { fromHere, goBack } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { showAppSnack } from '../../ui/showAppSnack'
import { differing, useForm } from '../../ui/useForm'
import { useUnsavedChanges } from '../../ui/useUnsavedChanges'
import { narrowest } from '../logoPicture'
import { type ShopInfoForm, shopInfoForm, shopInfoOf, widthFault } from '../shopInfoForm'
import { CompanyCard } from './CompanyCard'
import { InvoiceCard } from './InvoiceCard'
import { LogoCard } from './LogoCard'
import { LogoFaultCard } from './LogoFaultCard'
import { LogoSizeCard } from './LogoSizeCard'
import { LogoTipsCard } from './LogoTipsCard'

/** What stands at the head of the shop's tickets, and in its documents. */
export function LogoScreen() {
  const identity = useReadOnce({
    queryKey: [[], 'identity'],
    // The two reads run one after the other and form one result; if either fails, the whole query
    // fails and no half-filled form opens.
    queryFn: async () => ({ logo: await host.shop.loadLogoConfig(), info: await host.shop.loadShopInfo() }),
  })
  // IdentityForm copies its props into state on its first render, so it must not be mounted before
  // the data has arrived.
  if (identity.data) return <IdentityForm {...identity.data} />
  return (
    <OvPageScaffold title="Logo & En-tête" backRoute="/settings">
      <OvLoaded query={identity} failure="Impossible de charger l'identité de la pharmacie">
        {() => null}
      </OvLoaded>
    </OvPageScaffold>
  )
}

export interface IdentityDraft extends ShopInfoForm {
  companyName: string
  companyAddress: string
  companyPhone: string
  /** Of the next logo that is chosen. */
  requestedWidth: string
}

/**
 * The shape of what useForm returns for this draft. The cards take it as their props, which is why
 * the form can spread it into them.
 */
export type IdentityFields = ReturnType<typeof useForm<IdentityDraft>>

function IdentityForm({ logo, info }: { logo: LogoConfig; info: ShopInfo }) {
  const [config, setConfig] = useState(logo)
  // Built once and kept as the baseline for unsaved changes. Missing company values become empty
  // strings, so that an untouched field compares as equal.
  const [opened] = useState<IdentityDraft>(() => ({
    ...shopInfoForm(info),
    companyName: logo.companyName ?? '',
    companyAddress: logo.companyAddress ?? '',
    companyPhone: logo.companyPhone ?? '',
    // That of a tall logo may be less than can be asked for.
    requestedWidth: String(Math.max(narrowest, logo.width)),
  }))
  const fields = useForm(opened)
  const { form, setFaults } = fields
  const [fault, setFault] = useState<string>()
  const { busy, run } = useWork()
  // One that was taken away is gone already.
  const isLogoNew = config !== logo && config.base64Data !== null
  // The config is compared by identity: any change through setConfig makes a new object, so
  // flipping the logo switch there and back still counts as a change.
  useUnsavedChanges(isLogoNew || Object.keys(differing(form, opened)).length > 0, busy)

  function save() {
    const requestedWidth = widthFault(form.requestedWidth)
    // Also run when the width is fine: the undefined value then clears a fault left by an earlier
    // attempt.
    setFaults({ requestedWidth })
    // The field may stand far below.
    if (requestedWidth) return showAppSnack(`Largeur souhaitée : ${requestedWidth}`, { error: true })
    // Taken before the wait, while this screen is surely the current one; it is used after the
    // host has answered.
    const leadOn = fromHere()
    run(async () => {
      try {
        await host.logo.save(changedLogo(config, logo, form), differing(shopInfoOf(form), info))
      } catch (error) {
        // Returning here skips the success message and the way back, so the user keeps the entries
        // and can try again.
        return showAppSnack(`Erreur sauvegarde: ${(error as Error).message}`, { error: true })
      }
      showAppSnack('Configuration sauvegardée')
      leadOn(() => goBack('/settings'))
    })
  }

  return (
    <OvPageScaffold
      title="Logo & En-tête"
      backRoute="/settings"
      actions={<OvButton label="Enregistrer" icon={Save} busy={busy} action={save} />}
    >
      <div className="mx-auto max-w-190 p-3">
        <Form submit={save}>
          <LogoCard config={config} setConfig={setConfig} requestedWidth={form.requestedWidth} setFault={setFault} />
          <CompanyCard {...fields} />
          <InvoiceCard {...fields} />
          <LogoSizeCard {...fields} />
          <LogoTipsCard />
          {fault && <LogoFaultCard fault={fault} config={config} />}
        </Form>
      </div>
    </OvPageScaffold>
  )
}

/** The logo goes whole. What is emptied stays as it was: a ticket without the shop's name is worth nothing. */
function changedLogo(config: LogoConfig, opened: LogoConfig, form: IdentityDraft): Partial<LogoConfig> {
  // Company names are split off because they are edited in the form, not in the config. If the
  // config object is still the one loaded, the logo part is left out altogether. For the rest, a
  // name of blanks trims to "", falls back to the name in the config, and so does not show up as a
  // difference; "Nouveau" in place of "Ancien" does.
  const { companyName, companyAddress, companyPhone, ...logo } = config
  const company = {
    companyName: form.companyName.trim() || companyName,
    companyAddress: form.companyAddress.trim() || companyAddress,
    companyPhone: form.companyPhone.trim() || companyPhone,
  }
  return { ...(config !== opened && logo), ...differing(company, opened) }
}
