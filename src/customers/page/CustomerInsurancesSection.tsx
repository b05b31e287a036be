/*
 * Shows a customer's insurance contracts in one card and lets the user add, correct or withdraw
 * them. The contracts come from a single query on the customer's id, which also decides whether an
 * error, a loading sign, an invitation to add one or the rows are shown. Adding and editing open
 * the same dialog, while withdrawing asks for confirmation before the host is called. No step here
 * touches the list itself: the rows show only what the query gives.
 */
import { Pencil, Plus, Shield, Trash2 } from 'lucide-react'
import { formatDate, formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoading } from '../../ui/OvLoading'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { insurerDisplayName } from '../insurers'
import { contractLabel, isExpired, type PatientContract, patientRelationLabels } from '../PatientContract'
import { insurerIcon } from './insurerIcon'
import { showPatientInsuranceDialog } from './PatientInsuranceFormDialog'
import { useCustomerContracts } from './useCustomerContracts'

/** What the till reckons the patient's share with. What is done here is done at once. */
export function CustomerInsurancesSection({ customerId }: { customerId: number }) {
  const { data: contracts, error } = useCustomerContracts(customerId)
  // A first contract is proposed with priority 1 and any later one with 2, the value that a row
  // marks "Complémentaire": with one contract or with three, the dialog gets 2. The button has no
  // action until the contracts are read, because an unread list would count as empty here and
  // propose 1.
  const add = () => showPatientInsuranceDialog({ customerId, priority: contracts?.length ? 2 : 1 })
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={Shield}
        hue="teal"
        title="Assurances"
        trailing={
          <OvButton
            label="Ajouter"
            icon={Plus}
            variant="secondary"
            size="small"
            action={contracts && add}
            data-testid="add-contract"
          />
        }
      />
      {error ? (
        <p className="text-error-text">Erreur : {error.message}</p>
      ) : !contracts ? (
        <OvLoading />
      ) : contracts.length === 0 ? (
        <p className="text-muted">
          Aucune assurance. Ajoutez la CMU, la mutuelle ou l'assureur du patient pour calculer sa part à la caisse.
        </p>
      ) : (
        <div className="divide-y divide-card">
          {contracts.map(contract => (
            <ContractRow key={contract.insurance.id} contract={contract} />
          ))}
        </div>
      )}
    </OvSectionCard>
  )
}

function ContractRow({ contract }: { contract: PatientContract }) {
  const { insurance, insurer } = contract
  const edit = () => showPatientInsuranceDialog({ customerId: insurance.customerId, edited: contract })
  return (
    <div className="flex items-center gap-3 py-2.5">
      <OvIconBadge icon={insurerIcon(insurer)} hue="teal" size={36} />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-semibold wrap-anywhere text-strong">{contractLabel(contract)}</span>
          {insurance.priority === 2 && <OvChip label="Complémentaire" />}
          {isExpired(contract) && <OvChip label="Expirée" tone="err" />}
          {!insurer.isActive && <OvChip label="Assureur inactif" />}
        </div>
        <div className="body-13 wrap-anywhere text-muted tabular-nums">{contractDetails(contract)}</div>
      </div>
      <OvIconButton icon={Pencil} label={`Modifier ${contractLabel(contract)}`} action={edit} />
      <OvIconButton
        icon={Trash2}
        label={`Retirer ${contractLabel(contract)}`}
        color="var(--error-text)"
        action={() => confirmDeactivateContract(contract).catch(showFailure)}
      />
    </div>
  )
}

function contractDetails({ insurance }: PatientContract): string {
  const { memberNumber, relation, holderName, validUntil, saleCeiling, yearCeiling } = insurance
  // The two ceilings are compared with null, so a ceiling of 0 is still shown; the other entries
  // drop out when they are empty. The relation is left unsaid when the patient is the insured
  // person.
  const details = [
    memberNumber && `N° ${memberNumber}`,
    relation !== 'self' && patientRelationLabels[relation],
    holderName && `de ${holderName}`,
    validUntil && `jusqu'au ${formatDate(validUntil)}`,
    saleCeiling !== null && `plafond ${formatMoney(saleCeiling)} par vente`,
    yearCeiling !== null && `${formatMoney(yearCeiling)} par an`,
  ]
  // Skipped entries are false, null or empty text, and all of them go before the join, so no
  // separator is left dangling: a member number "123" with only a yearly ceiling gives two parts
  // and one dot.
  return details.filter(Boolean).join(' · ')
}

/**
 * Lets a failure of the dialog or of the host reach the caller, so whoever calls it must catch;
 * the row does so with showFailure.
 */
async function confirmDeactivateContract({ insurance, insurer }: PatientContract): Promise<void> {
  const isConfirmed = await confirmRemoval({
    title: `Retirer ${insurerDisplayName(insurer)} ?`,
    message: 'Les ventes déjà prises en charge restent à facturer.',
    confirm: 'Retirer',
  })
  if (isConfirmed) await host.insurance.deactivateContract(insurance.id)
}
