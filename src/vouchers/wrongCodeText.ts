/*
 * Words the refusal of a code: above 0 it counts the tries left, at 0 it advises waiting.
 */
import { plural } from '../common/format'

export const wrongCodeText = (triesLeft: number) =>
  triesLeft > 0
    ? `Code incorrect (${triesLeft} essai${plural(triesLeft)} restant${plural(triesLeft)}). Vérifiez le montant affiché sur son téléphone.`
    : 'Trop d’essais. Si le client a bien payé, attendez la confirmation en ligne ou annulez.'
