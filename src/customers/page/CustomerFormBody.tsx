import { CreditCard, Info, Phone, User } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Customer } from '../../data/db/tables'
import { host, useRecording } from '../../link/page/host'
import { AmountField } from '../../ui/AmountField'
import { Form } from '../../ui/Form'
import { Icon } from '../../ui/Icon'
import { go, goBack } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { showAppSnack } from '../../ui/showAppSnack'
import { useLastWork } from '../../ui/useLastWork'
import { useRecordForm } from '../../ui/useRecordForm'
import { askWhetherKnown } from './askWhetherKnown'
import { customerDraft, formFaults, openedForm } from './customerForm'
import { DaysField } from './DaysField'
import { useCustomers } from './useCustomers'

/** `children` stand above the fields. */
export function CustomerFormBody({ customer, children }: { customer?: Customer; children?: ReactNode }) {
  const lastWork = useLastWork(error =>
    showAppSnack(`Enregistrement impossible : ${(error as Error).message}`, { error: true }),
  )
  const { place, form, changes, field, save } = useRecordForm(openedForm(customer), { faultsOf: formFaults, lastWork })
  const recording = useRecording()
  const { busy } = lastWork
  const { data: customers = [] } = useCustomers()

  async function saveCustomer() {
    const known = customer ? null : await askWhetherKnown(customers, form)
    if (known) go(`/customers/${known.id}/edit`)
    if (known !== null) return
    await save(async () => {
      if (customer) await host.customers.update(customer.id, customerDraft(changes))
      else await recording.customers.create({ ...customerDraft(changes), name: form.name })
      showAppSnack(customer ? 'Client enregistré' : `Client « ${form.name.trim()} » créé`)
      return () => goBack('/customers')
    })
  }

  return (
    // Shown once all that stands above the fields has been read: it would push them down.
    <div ref={place} className="p-3 has-[[aria-label=Chargement]]:invisible **:[[aria-label=Chargement]]:visible">
      <div className="mx-auto flex max-w-202 flex-col gap-4">
        {children}
        <Form submit={saveCustomer}>
          <OvSectionCard className="flex flex-col gap-4">
            <OvSectionHeading icon={User} hue="rose" title="Coordonnées" />
            <OvTextField
              label="Nom *"
              autoCapitalize="words"
              maxLength={150}
              autoFocus={!customer}
              {...field('name')}
              data-testid="customer-name"
            />
            <ResponsiveFieldRow>
              <OvTextField
                label="Téléphone (WhatsApp)"
                icon={Phone}
                type="tel"
                {...field('phone')}
                data-testid="customer-phone"
              />
              <OvTextField label="Autre téléphone" type="tel" {...field('phoneSecondary')} />
            </ResponsiveFieldRow>
            <ResponsiveFieldRow>
              <OvTextField label="E-mail" inputMode="email" autoCapitalize="none" {...field('email')} />
              <OvTextField label="Ville / commune" autoCapitalize="words" {...field('city')} />
            </ResponsiveFieldRow>
            <ResponsiveFieldRow>
              <OvTextField label="Adresse" autoCapitalize="sentences" {...field('address')} />
              <OvTextField
                label="NCC (entreprise)"
                help="Imprimé sur les factures et devis"
                autoCapitalize="characters"
                {...field('taxId')}
                data-testid="customer-taxid"
              />
            </ResponsiveFieldRow>
            <OvTextArea label="Notes" rows={4} {...field('notes')} />
          </OvSectionCard>
          <OvSectionCard className="flex flex-col gap-4">
            <OvSectionHeading icon={CreditCard} hue="indigo" title="Conditions de crédit" />
            <ResponsiveFieldRow>
              <AmountField
                label="Plafond de crédit"
                help="Vide : sans plafond · 0 : pas de crédit"
                {...field('creditLimit')}
                data-testid="customer-limit"
              />
              <DaysField
                label="Délai de paiement"
                help="Vide : 30 jours"
                {...field('paymentTermDays')}
                data-testid="customer-term"
              />
            </ResponsiveFieldRow>
            <p className="flex items-center gap-2 body-13 text-muted">
              <Icon icon={Info} size={16} />
              Au-delà du plafond ou en cas de crédit échu, la caisse demande l'accord d'un responsable.
            </p>
          </OvSectionCard>
        </Form>
        <div className="flex flex-wrap justify-end gap-3">
          <OvButton label="Annuler" variant="secondary" disabled={busy} action={() => goBack('/customers')} />
          <OvButton
            label={customer ? 'Enregistrer' : 'Créer le client'}
            busy={busy}
            shortcut="Ctrl+Entrée"
            action={saveCustomer}
            data-testid="customer-save"
          />
        </div>
      </div>
    </div>
  )
}
