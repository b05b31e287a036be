import { lazy, Suspense } from 'react'
import { RouterProvider } from 'react-router/dom'
import { PatientRecord } from '../../customers/page/PatientRecord'
import { PageFrame } from '../../ui/OvPageScaffold'
import { AppFrame } from './AppFrame'
import { LinkNotice } from './LinkNotice'
import { router } from './router'

export function AppRoot() {
  return (
    <PageFrame value={AppFrame}>
      <PatientRecord value={LoadedPatientRecord}>
        <RouterProvider router={router} />
      </PatientRecord>
      <LinkNotice />
    </PageFrame>
  )
}

/** Loaded with the first customer: the sign-in page doesn't wait for it. */
const PatientRecordCard = lazy(async () => {
  const { PatientRecordCard } = await import('../../pharmacy/page/PatientRecordCard')
  return { default: PatientRecordCard }
})

const LoadedPatientRecord = ({ customerId }: { customerId: number }) => (
  <Suspense>
    <PatientRecordCard customerId={customerId} />
  </Suspense>
)
