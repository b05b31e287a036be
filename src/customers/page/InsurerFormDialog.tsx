/*
 * Asks for the terms of an insurer in a dialog and saves them, as a new insurer or as changes to
 * an existing one. openedForm turns the record into the texts and choices that the fields hold,
 * and save goes the other way: it reads the numbers back, checks them and sends them through the
 * recording. The dialog ends with the saved id, which lets the contract form select an insurer
 * that was added from there.
 */
import { Shield } from 'lucide-react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { Insurer } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { optionsOf } from '../../ui/optionsOf'
import { ResponsiveFieldRow } from '../../ui/ResponsiveFieldRow'
import { SwitchRow } from '../../ui/SwitchRow'
import { showDialog } from '../../ui/showDialog'
import { differing, useForm } from '../../ui/useForm'
import {
  CoverageScope,
  coverageScopeOf,
  InsurerKind,
  insurerDisplayName,
  insurerKindOf,
  insurerTermFault,
} from '../insurers'
import { validateCoverageRate } from '../PatientContract'
import { DaysField } from './DaysField'

/** Gives the id of the insurer that was saved: a new one, unless one is to be edited. */
export const showInsurerFormDialog = (edited?: Insurer) =>
  showDialog<number>(close => <InsurerFormDialog edited={edited} close={close} />)

/**
 * Without edited the dialog creates: the name takes the focus and the "Actif" switch is left out,
 * as a new insurer starts active. With it, the same fields open on the stored values and the
 * switch appears, which is how an insurer is retired or brought back.
 */
function InsurerFormDialog({ edited, close }: { edited?: Insurer; close: (savedId?: number) => void }) {
  const recording = useRecording()
  const { form, change, field, setFaults } = useForm(() => openedForm(edited))
  const { busy, error, submit } = useSubmission()

  function save() {
    const rate = parseQuantityText(form.rate)
    // An emptied field counts as 30 days, the same term a new insurer opens with. A typed "0" is a
    // non-empty text, so it stays 0 and is left to insurerTermFault to judge, as is text that
    // Number turns into NaN.
    const paymentTermDays = Number(form.term || 30)
    const faults = {
      name: form.name.trim() ? undefined : 'Le nom est requis',
      rate: validateCoverageRate(rate),
      term: insurerTermFault(paymentTermDays),
    }
    // Set even when nothing is wrong: the three keys are then undefined, which clears the messages
    // of an earlier attempt.
    setFaults(faults)
    if (faults.name || faults.rate || faults.term) return
    // Takes the two texts out of what is saved. The record has them as the numbers defaultRate and
    // paymentTermDays, which the draft adds under those names; the other fields go in as the form
    // holds them.
    const { rate: _, term, ...values } = form
    submit(async () => {
      const draft = { ...values, defaultRate: rate!, paymentTermDays }
      // An edit sends what differing finds between the draft and the record that the dialog was
      // opened with; a new insurer needs the whole draft. The rate! above relies on
      // validateCoverageRate having refused a rate that could not be read.
      const changes = edited ? differing(draft, edited) : draft
      // close waits for the save to give its id. When the save fails this line is left before
      // close runs, so the dialog stays open with all that was typed.
      close(await recording.insurance.saveInsurer(changes, edited?.id))
    })
  }

  return (
    <FormDialog
      title={edited ? `Modifier ${insurerDisplayName(edited)}` : 'Nouvel assureur'}
      width={560}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="insurer-save"
    >
      <OvTextField
        label="Nom *"
        icon={Shield}
        autoCapitalize="words"
        autoFocus={!edited}
        {...field('name')}
        data-testid="insurer-name"
      />
      <ResponsiveFieldRow>
        <OvTextField label="Nom court" hint="Affiché à la caisse" {...field('shortName')} />
        <OvSelect label="Type" value={form.kind} options={optionsOf(InsurerKind)} onChange={kind => change({ kind })} />
      </ResponsiveFieldRow>
      <ResponsiveFieldRow>
        <OvTextField
          label="Taux habituel *"
          unit="%"
          inputMode="decimal"
          {...field('rate')}
          data-testid="insurer-rate"
        />
        <DaysField label="Délai de règlement" {...field('term')} />
      </ResponsiveFieldRow>
      <OvSelect
        label="Produits pris en charge"
        value={form.scope}
        options={optionsOf(CoverageScope)}
        onChange={scope => change({ scope })}
      />
      <SwitchRow
        title="Numéro de bon obligatoire"
        subtitle="Bon ou accord de prise en charge, demandé à la caisse"
        checked={form.requiresVoucher}
        onChange={requiresVoucher => change({ requiresVoucher })}
      />
      <SwitchRow
        title="Tarif de référence"
        subtitle="Remboursement limité au tarif de référence du médicament"
        checked={form.usesReferencePrice}
        onChange={usesReferencePrice => change({ usesReferencePrice })}
      />
      {edited && <SwitchRow title="Actif" checked={form.isActive} onChange={isActive => change({ isActive })} />}
      <ResponsiveFieldRow>
        <OvTextField label="Contact" autoCapitalize="words" {...field('contactName')} />
        <OvTextField label="Téléphone" type="tel" {...field('phone')} />
      </ResponsiveFieldRow>
      <OvTextField label="E-mail" inputMode="email" autoCapitalize="none" {...field('email')} />
      <OvTextField label="Adresse" autoCapitalize="sentences" {...field('address')} />
    </FormDialog>
  )
}

/** A new insurer starts with what most of them ask for. */
function openedForm(edited?: Insurer) {
  // The stored value wins wherever there is one, and ?? rather than || matters for that: an
  // insurer with requiresVoucher false opens with the switch off, and a term of 0 opens as "0",
  // not as the 30 of a new one. Missing texts become '' because the fields work on strings. The
  // rate of a new insurer stays blank on purpose of the check in save, which makes the user state
  // it.
  return {
    name: edited?.name ?? '',
    shortName: edited?.shortName ?? '',
    kind: edited ? insurerKindOf(edited) : ('private' as const),
    rate: edited ? formatQuantity(edited.defaultRate) : '',
    term: String(edited?.paymentTermDays ?? 30),
    scope: edited ? coverageScopeOf(edited) : ('medicines' as const),
    requiresVoucher: edited?.requiresVoucher ?? true,
    usesReferencePrice: edited?.usesReferencePrice ?? false,
    isActive: edited?.isActive ?? true,
    contactName: edited?.contactName ?? '',
    phone: edited?.phone ?? '',
    email: edited?.email ?? '',
    address: edited?.address ?? '',
  }
}
