import { formatQuantity } from '../../common/format'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { CountedArticle } from '../host/ReceptionCorrection'

/** Whether a corrected quantity changes what was counted since, too; none when the user thought better of it. */
export async function askCountedStock(counted: CountedArticle[]): Promise<boolean | undefined> {
  if (counted.length === 0) return false
  const stocks = counted.map(({ name, stock }) => `${name} : ${formatQuantity(stock)} en stock`)
  return showChoiceDialog(
    'Compté depuis cette réception',
    [
      { label: 'Retour', variant: 'ghost' },
      { label: 'Changer ce stock', variant: 'secondary', answer: true },
      { label: 'Garder ce stock', answer: false },
    ],
    `${stocks.join('\n')}\n\nLe comptage a déjà trouvé ce qui était vraiment arrivé : gardez ce stock. Changez-le seulement si les articles sont partis ou arrivés après le comptage.`,
  )
}
