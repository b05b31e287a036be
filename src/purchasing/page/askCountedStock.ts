import { formatQuantity } from '../../common/format'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { CountedArticle } from '../host/ReceptionCorrection'

/** Whether a corrected quantity changes a stock that may be right already; none when the user thought better of it. */
export async function askCountedStock(counted: CountedArticle[]): Promise<boolean | undefined> {
  if (counted.length === 0) return false
  const stocks = counted.map(({ name, stock }) => `${name} : ${formatQuantity(stock)} en stock`)
  return showChoiceDialog(
    'Compté ou retiré depuis cette réception',
    [
      { label: 'Retour', variant: 'ghost' },
      { label: 'Changer ce stock', variant: 'secondary', answer: true },
      { label: 'Garder ce stock', answer: false },
    ],
    `${stocks.join('\n')}\n\nGardez ce stock s'il correspond au rayon : le comptage ou le retrait a déjà corrigé l'erreur. Changez-le s'il reste à corriger.`,
  )
}
