/*
 * Shows a customer's patient record and the medicines last dispensed to them, to users holding the
 * `pharmacy.records` permission. Two independent queries feed the card, so one can fail or lag
 * while the other is displayed. The profile goes both to the facts and to the edit button, which
 * opens the dialog on that very reading. A missing or blank profile gives an invitation to fill it
 * in instead of the facts.
 */
import { useQuery } from '@tanstack/react-query'
import { HeartPulse, Pencil, TriangleAlert } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { PrescriptionListBadge } from '../../catalog/page/PrescriptionListBadge'
import { formatDate, formatQuantity } from '../../common/format'
import type { PatientProfile } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { showDialog } from '../../ui/showDialog'
import { allergiesOf } from '../AllergyMatch'
import type { DispensedLine } from '../host/PatientCalls'
import { ageInYears, isBlankProfile, patientGenders } from '../patientProfile'
import { InfoRows } from './InfoRows'
import { PatientProfileDialog } from './PatientProfileDialog'

/** What the pharmacy knows of a customer as a patient, for those who may read it. */
export function PatientRecordCard({ customerId }: { customerId: number }) {
  // The check sits in a component of its own: without the permission `RecordCard` isn't mounted,
  // so neither of its queries starts.
  return usePermissionSet().allows('pharmacy.records') ? <RecordCard customerId={customerId} /> : null
}

function RecordCard({ customerId }: { customerId: number }) {
  // Null is a proper answer here, for a customer without a record. That is why the edit button
  // waits for `isSuccess` rather than for data: testing the data would hide the button from those
  // whose record is still to be created.
  const profile = useQuery({
    queryKey: [['patients'], 'profile', customerId],
    queryFn: () => host.patients.profileOf(customerId),
  })
  // Its key names sales, catalogue and returns but not patients, as the dispensed lines come from
  // sales and not from the profile.
  const dispensed = useQuery({
    queryKey: [['sales', 'catalogue', 'returns'], 'dispensedTo', customerId],
    queryFn: () => host.patients.dispensedTo(customerId),
  })
  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading
        icon={HeartPulse}
        hue="cyan"
        title="Dossier patient"
        trailing={profile.isSuccess && <EditButton customerId={customerId} profile={profile.data} />}
      />
      <OvLoaded query={profile} failure="Impossible de charger le dossier patient">
        {profile =>
          profile && !isBlankProfile(profile) ? (
            <ProfileFacts profile={profile} />
          ) : (
            <p className="body-13 text-muted">
              Notez les allergies et les traitements : la caisse prévient si un médicament correspond à une allergie.
            </p>
          )
        }
      </OvLoaded>
      <OvLoaded query={dispensed} failure="Impossible de charger les médicaments délivrés">
        {lines => lines.length > 0 && <DispensedLines lines={lines} />}
      </OvLoaded>
    </OvSectionCard>
  )
}

/** Only what has been read can be changed: an empty form would erase the rest. */
function EditButton({ customerId, profile }: { customerId: number; profile: PatientProfile | null }) {
  // Hands over the profile of the latest render; the dialog uses it as the starting point to tell
  // which fields were edited.
  const edit = () =>
    showDialog(close => <PatientProfileDialog customerId={customerId} profile={profile} close={close} />)
  // A record that exists but holds nothing reads « Remplir », as if there were none, in step with
  // the text shown below it.
  return (
    <OvButton
      label={profile && !isBlankProfile(profile) ? 'Modifier' : 'Remplir'}
      icon={Pencil}
      variant="secondary"
      size="small"
      action={edit}
      data-testid="edit-patient"
    />
  )
}

/**
 * Called for profiles that aren't blank, though each single fact may still be missing.
 */
function ProfileFacts({ profile }: { profile: PatientProfile }) {
  const { birthDate, gender, weight } = profile
  // The allergies are stored as one text; split up, each gets its own chip, and with none the
  // whole row of chips is left out.
  const allergies = allergiesOf(profile)
  // A missing birth date or gender passes its empty value on to `InfoRows` instead of being
  // formatted. The weight is compared with null, so that 0 would still be written « 0 kg ».
  return (
    <>
      {allergies.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {allergies.map(allergy => (
            <OvChip key={allergy} label={`Allergie : ${allergy}`} tone="err" icon={TriangleAlert} />
          ))}
        </div>
      )}
      <InfoRows
        rows={[
          ['Naissance', birthDate && `${formatDate(birthDate)} (${ageInYears(birthDate)} ans)`],
          ['Sexe', gender && patientGenders[gender]],
          ['Poids', weight !== null && `${formatQuantity(weight)} kg`],
          ['Maladies suivies', profile.conditions],
          ['Traitements en cours', profile.treatments],
          ['Médecin traitant', profile.doctor],
          ['Remarque', profile.notes],
        ]}
      />
    </>
  )
}

/**
 * One button per line sold, each leading to its sale. The key is the item's id because several
 * lines can belong to one sale. The name comes from the item sold, while the list badge and the
 * `dci` come from the medicine.
 */
function DispensedLines({ lines }: { lines: DispensedLine[] }) {
  // The buttons reach 8 px past the card's content on both sides, hence the width of 100% + 16px:
  // the hover background has some margin while the text stays aligned with the heading.
  return (
    <div className="border-t border-card pt-3.5">
      <h3 className="mb-1 body-13 font-semibold">Derniers médicaments délivrés</h3>
      {lines.map(({ sale, item, medicine }) => (
        <button
          key={item.id}
          type="button"
          onClick={() => openPage(`/sales/${sale.id}`)}
          className="-mx-2 flex min-h-button w-[calc(100%+16px)] items-center gap-2 rounded-control px-2 py-1.5 text-left hover:bg-surface-hovered"
        >
          <span className="w-23 shrink-0 body-13 text-muted tabular-nums">{formatDate(sale.createdAt)}</span>
          <span className="min-w-0 truncate">
            {formatQuantity(item.quantity)} × {item.productName}
          </span>
          <PrescriptionListBadge list={medicine.prescriptionList} />
          <span className="ml-auto min-w-0 truncate body-13 text-muted">{medicine.dci}</span>
        </button>
      ))}
    </div>
  )
}
