import type { Customer } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { WhatsAppSendDialog } from '../../ui/WhatsAppSendDialog'

interface PreparedMessage {
  title: string
  message: string
  customer?: Pick<Customer, 'id' | 'name' | 'phone'>
  /** Proposed when the customer has no number. */
  initialPhone?: string
}

/** True once WhatsApp has opened. A first number typed there is kept with the customer. */
export async function showWhatsAppSendDialog({ customer, ...message }: PreparedMessage): Promise<boolean> {
  const recipient = customer && {
    ...customer,
    savePhone: (phone: string) => host.customers.keepFirstPhone(customer.id, phone),
  }
  return (
    (await showDialog<boolean>(close => <WhatsAppSendDialog {...message} customer={recipient} close={close} />)) ===
    true
  )
}
