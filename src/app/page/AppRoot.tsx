/*
 * Wraps the router in the frame and the patient record that its pages draw on, and puts the
 * sign-in and link notices beside it, where they outlast a change of page.
 */
import { RouterProvider } from 'react-router/dom'
import { SignInAgain } from '../../auth/page/SignInAgain'
import { PatientRecord } from '../../customers/page/PatientRecord'
import { PageFrame } from '../../ui/OvPageScaffold'
import { useLoaded } from '../../ui/useLoaded'
import { AppFrame } from './AppFrame'
import { LinkNotice } from './LinkNotice'
import { router } from './router'

export function AppRoot() {
  return (
    <PageFrame value={AppFrame}>
      <PatientRecord value={LoadedPatientRecord}>
        <RouterProvider router={router} useTransitions={false} />
      </PatientRecord>
      <SignInAgain />
      <LinkNotice />
    </PageFrame>
  )
}

/** Loaded with the first customer: the sign-in page doesn't wait for it. */
const loadPatientRecord = () => import('../../pharmacy/page/PatientRecordCard')

function LoadedPatientRecord({ customerId }: { customerId: number }) {
  // Nothing is drawn until the import is done. The loader stands outside the component, so each
  // render passes the same function.
  const loaded = useLoaded(loadPatientRecord)
  return loaded && <loaded.PatientRecordCard customerId={customerId} />
}
