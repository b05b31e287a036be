import { setPrescription, useCart } from '../../cart/page/useCart'
import { showChoiceDialog } from '../../ui/showChoiceDialog'

/** Two months at once, or one that was bought in part the first time: only the paper tells. */
export async function askRenewalTimes(productName: string, most: number): Promise<boolean> {
  const choices = Array.from({ length: most }, (_, index) => index + 1)
  const times = await showChoiceDialog(
    'Combien de renouvellements ?',
    choices.map(times => ({ label: String(times), variant: 'secondary' as const, answer: times })),
    `${productName} : plus que la première fois.`,
  )
  const { prescription } = useCart.getState()
  if (times === undefined || !prescription) return false
  setPrescription({ ...prescription, renewed: { times, most } })
  return true
}

/** Whoever left the payment may have pressed the wrong number: it is asked again. */
export function forgetRenewalTimes(): void {
  const { prescription } = useCart.getState()
  if (prescription?.parentId && prescription.renewed?.times) setPrescription({ ...prescription, renewed: undefined })
}
