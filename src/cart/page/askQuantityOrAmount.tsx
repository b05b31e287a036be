import { showDialog } from '../../ui/showDialog'
import type { QuantityQuestion } from '../quantityInput'
import { QuantityAmountDialog } from './QuantityAmountDialog'

/** How much of an article; none when the user left without saying so. */
export const askQuantityOrAmount = (question: QuantityQuestion) =>
  showDialog<number>(close => <QuantityAmountDialog {...question} close={close} />)
