import { useContext } from 'react'
import { isRefused } from '../../link/Refused'
import { goBack, useRouteId } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvLoading } from '../../ui/OvLoading'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { CustomerCreditPanel } from './CustomerCreditPanel'
import { CustomerFormBody } from './CustomerFormBody'
import { CustomerInsurancesSection } from './CustomerInsurancesSection'
import { PatientRecord } from './PatientRecord'
import { useCustomer, useTitleOf } from './useCustomer'

/** Creates a customer or, with an id in the address, edits one. */
export function CustomerFormScreen() {
  const id = useRouteId()
  const customer = useCustomer(id)
  const title = useTitleOf(id === undefined ? 'Nouveau client' : 'Modifier le client', id)
  return (
    <OvPageScaffold title={title} backRoute="/customers">
      {id === undefined ? (
        <CustomerFormBody />
      ) : customer.data ? (
        <CustomerFormBody customer={customer.data}>
          <CustomerCards customerId={id} />
        </CustomerFormBody>
      ) : isRefused(customer.error) ? (
        <OvEmptyState
          pattern="centre"
          title={customer.error.message}
          action={<OvButton label="Retour" variant="secondary" action={() => goBack('/customers')} />}
        />
      ) : (
        <OvLoaded query={customer} failure="Impossible de charger le client">
          {() => <OvLoading />}
        </OvLoaded>
      )}
    </OvPageScaffold>
  )
}

/** What is saved at once, beside the form. */
function CustomerCards({ customerId }: { customerId: number }) {
  const Record = useContext(PatientRecord)
  return (
    <>
      <Record customerId={customerId} />
      <CustomerInsurancesSection customerId={customerId} />
      <CustomerCreditPanel customerId={customerId} />
    </>
  )
}
