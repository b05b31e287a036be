/*
 * Renders the card of one served prescription: the patient's name with chips for an exemption or a
 * cancelled sale, then pairs of label and value for InfoRows. It keeps no state and fetches
 * nothing. What it shows comes from the view it is given, with restItems working out what is left
 * to serve.
 */
import { formatDate, formatDateTime, plural } from '../../common/format'
import { OvChip } from '../../ui/OvChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { isCancelled, type PrescriptionView, restItems } from '../PrescriptionView'
import { InfoRows } from './InfoRows'

/** For whom, by whom and when. */
export function PrescriptionInfoCard({ view }: { view: PrescriptionView }) {
  const { prescription, sale, servedByName, validatorName, renewalsServed } = view
  // The exemption also renames the notes, as they then hold the reason for serving without a
  // prescription. With renewals at 0 the value of that row is false, not a text, so InfoRows has
  // to take falsy values beside strings.
  const { exempted, renewals, prescribedOn } = prescription
  return (
    <OvSectionCard className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <h2 className="display-20 wrap-anywhere">{prescription.patientName}</h2>
        {exempted && <OvChip label="Sans ordonnance, autorisé" tone="warn" />}
        {isCancelled(view) && <OvChip label="Vente annulée" tone="err" />}
      </div>
      <InfoRows
        rows={[
          ['Prescripteur', prescription.prescriberName],
          ['Spécialité ou lieu', prescription.prescriberInfo],
          ["Date de l'ordonnance", prescribedOn && formatDate(prescribedOn)],
          ['Servie le', formatDateTime(prescription.createdAt)],
          ['Par', servedByName],
          ['Validée par', validatorName],
          ['Ticket', sale?.reference],
          [exempted ? 'Motif' : 'Remarque', prescription.notes],
          ['Renouvelable', renewals > 0 && `${renewals} fois, ${renewalsServed} servi${plural(renewalsServed)}`],
          [
            'Reste à servir',
            restItems(view)
              .map(item => item.productName)
              .join(', '),
          ],
        ]}
      />
    </OvSectionCard>
  )
}
