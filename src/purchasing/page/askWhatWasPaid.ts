import { formatMoney } from '../../common/format'
import { showChoiceDialog } from '../../ui/showChoiceDialog'

/** Goods that were paid at once come to another sum: only the user knows whether that was handed over, or the old one. */
export function askWhatWasPaid(before: number, now: number): Promise<number | undefined> {
  const [old, right] = [before, now].map(formatMoney)
  const rest = before > now ? 'la différence reste à votre crédit chez le fournisseur' : 'la différence lui reste due'
  return showChoiceDialog(
    'Combien a vraiment été payé ?',
    [
      { label: 'Retour', variant: 'ghost' },
      { label: old!, variant: 'secondary', answer: before },
      { label: right!, variant: 'secondary', answer: now },
    ],
    `Cette réception, notée payée pour ${old}, revient maintenant à ${right}.\n\nSi le fournisseur a bien reçu ${old}, ${rest}. S'il a reçu ${right}, la caisse qui a payé est corrigée aussi.`,
  )
}
