/*
 * Settles whether a patient is served in spite of recorded allergies. Two steps must succeed in
 * this order: a yes in the dialog, then the permission to override. Only after both is the
 * override noted in the cart; a refusal at either step returns false without noting anything.
 */
import { TriangleAlert } from 'lucide-react'
import { Fragment } from 'react'
import { requirePermission } from '../../auth/page/authorisePermission'
import type { Cart } from '../../cart/Cart'
import { setAllergyOverride } from '../../cart/page/useCart'
import { groupBy } from '../../common/groupBy'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { showDialog } from '../../ui/showDialog'
import { type AllergyMatch, allergyOverrideKey } from '../AllergyMatch'

/** True once somebody answers for serving the patient all the same. */
export async function checkAllergies({ matches }: { matches: AllergyMatch[] }, { key }: Cart): Promise<boolean> {
  const isServed = await showDialog<boolean>(close => <AllergyDialog matches={matches} close={close} />)
  if (!isServed) return false
  // Patients and allergies are named once each, however many matches repeat them. Medicines A and
  // B that both match penicillin for Awa give "Allergie (penicillin) : A, B pour Awa", the text
  // that the permission is asked with.
  const patients = [...new Set(matches.map(({ patientName }) => patientName))].join(', ')
  const allergies = [...new Set(matches.map(({ allergy }) => allergy))].join(', ')
  const products = matches.map(({ productName }) => productName).join(', ')
  const action = `Allergie (${allergies}) : ${products} pour ${patients}`
  if (!(await requirePermission('pharmacy.allergy_override', action, key))) return false
  // The key is made from the matches that were shown, so the override answers for these and not
  // for whatever the cart holds later.
  setAllergyOverride(allergyOverrideKey(matches))
  return true
}

interface AllergyDialogProps {
  matches: AllergyMatch[]
  /**
   * The answer is optional: closing without one counts as not serving.
   */
  close: (isServed?: boolean) => void
}

/**
 * Groups the matches by patient name, so that a name heads its own list. Inside, matches means
 * those of one patient and hides the prop. A list key joins medicine and allergy, as one medicine
 * can match several allergies and one allergy several medicines.
 */
function AllergyDialog({ matches, close }: AllergyDialogProps) {
  return (
    <OvDialog
      title="Allergie au dossier"
      icon={<OvIconBadge icon={TriangleAlert} hue="officine" tone="err" size={52} />}
      width={420}
      persistent
      onClose={close}
      actions={
        <>
          <OvButton
            label="Délivrer quand même"
            variant="dangerGhost"
            action={() => close(true)}
            data-testid="allergy-go"
          />
          <OvButton label="Ne pas délivrer" action={close} autofocus data-testid="allergy-stop" />
        </>
      }
    >
      {[...groupBy(matches, ({ patientName }) => patientName)].map(([patientName, matches]) => (
        <Fragment key={patientName}>
          <p className="not-first:mt-3">{patientName} :</p>
          <ul className="mt-1.5 flex flex-col gap-1.5 wrap-anywhere text-strong">
            {matches.map(({ allergy, productName }) => (
              <li key={`${productName}|${allergy}`}>
                • {allergy} : {productName}
              </li>
            ))}
          </ul>
        </Fragment>
      ))}
    </OvDialog>
  )
}
