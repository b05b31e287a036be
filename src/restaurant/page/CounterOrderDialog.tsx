/*
 * Asks for the customer's name, phone and, for a delivery, the address, then hands them to whoever
 * opened the dialog. The order itself isn't created here: confirming closes the dialog with the
 * form's texts as typed, without trimming or checking them.
 */
import { Bike, MapPin, Phone, ShoppingBag, User } from 'lucide-react'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { useForm } from '../../ui/useForm'

type CounterOrderType = 'takeaway' | 'delivery'
type CounterOrderDetails = { customerName: string; customerPhone: string; address: string }

/** For whom an order to take away or to deliver is. Everything may stay empty. */
export const showCounterOrderDialog = (orderType: CounterOrderType) =>
  showDialog<CounterOrderDetails>(close => <CounterOrderDialog orderType={orderType} close={close} />)

interface CounterOrderDialogProps {
  orderType: CounterOrderType
  /**
   * Called with the details on confirmation; without them the user has given up, which differs
   * from confirming with empty fields.
   */
  close: (details?: CounterOrderDetails) => void
}

function CounterOrderDialog({ orderType, close }: CounterOrderDialogProps) {
  const isDelivery = orderType === 'delivery'
  // All three fields exist for both kinds of order. The address has no input on a takeaway, so it
  // is handed back as an empty text.
  const { form, field } = useForm({ customerName: '', customerPhone: '', address: '' })
  return (
    <FormDialog
      title={isDelivery ? 'Nouvelle livraison' : 'Nouvelle commande à emporter'}
      icon={<OvIconBadge icon={isDelivery ? Bike : ShoppingBag} hue="teal" size={48} />}
      width={380}
      confirm="Créer la commande"
      submit={() => close(form)}
      close={close}
    >
      <OvTextField label="Nom du client (facultatif)" icon={User} autoCapitalize="words" {...field('customerName')} />
      <OvTextField label="Téléphone (facultatif)" icon={Phone} inputMode="tel" {...field('customerPhone')} />
      {isDelivery && <OvTextArea label="Adresse de livraison" icon={MapPin} {...field('address')} />}
    </FormDialog>
  )
}
